#pragma once

#include "platform/Behaviour.h"
#include "platform/RectNode.h"
#include "platform/RevealedText.h"
#include "story/model/ActorSide.h"

#include <ranges>

namespace Code {

// One of the prepared layouts, each of one size, that a story's own interface keeps for a widget. The first in which
// the text fits is used.
class BaseContainerOption : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::RevealedText* _text MEMBER _text)
    // The largest layout takes any text.
    Q_PROPERTY(bool _isMaxSize MEMBER _isMaxSize)
public:
    // Whether the text fits, with letters of the size that the layout was made for.
    bool IsCharLimitOptionPasst(const QString& text) const;

    // All of a kind that a template holds, in its order.
    template <class TOption>
    static std::vector<TOption*> FindIn(const QQuickItem& place)
    {
        std::vector<TOption*> found;
        for (auto* child : place.childItems()) {
            if (auto* option = qobject_cast<TOption*>(child))
                found.push_back(option);
            std::ranges::copy(FindIn<TOption>(*child), std::back_inserter(found));
        }
        return found;
    }
    // Leaves only the one in which the text fits, and gives it. None: everything stays as it was.
    template <class TOption>
    static TOption* Choose(const std::vector<TOption*>& options, const QString& text)
    {
        const auto fitting =
            std::ranges::find_if(options, [&](auto* one) { return one->IsCharLimitOptionPasst(text); });
        if (fitting == options.end())
            return nullptr;
        for (auto* one : options)
            one->SetActive(one == *fitting);
        return *fitting;
    }

protected:
    RevealedText* _text = nullptr;

private:
    bool _isMaxSize = false;
};

// A speech box, with places for the name and the choices.
class ReplicaContainerOption : public BaseContainerOption
{
    Q_OBJECT
    Q_PROPERTY(QPointF _triangleLeftPos MEMBER _triangleLeftPos)
    Q_PROPERTY(QPointF _triangleRightPos MEMBER _triangleRightPos)
    Q_PROPERTY(Code::RectNode* _triangle MEMBER _triangle)
    Q_PROPERTY(QQuickItem* _speakerContainer MEMBER _speakerContainer)
    Q_PROPERTY(QQuickItem* _choosesContainer MEMBER _choosesContainer)
    QML_ELEMENT
public:
    RevealedText& ReplicaElement() const { return *_text; }
    QQuickItem& SpeakerContainer() const { return *_speakerContainer; }
    QQuickItem& ChoosesContainer() const { return *_choosesContainer; }
    // For a speaker on the left the tail stands at `_triangleRightPos`, mirrored, and for one on the right at
    // `_triangleLeftPos`. In the centre there is none.
    void SetTrianglePosition(ActorSide side);

private:
    QPointF _triangleLeftPos, _triangleRightPos;
    RectNode* _triangle = nullptr;
    QQuickItem* _speakerContainer = nullptr;
    QQuickItem* _choosesContainer = nullptr;
};

// The plate with the speaker's name.
class CharContainerOption : public BaseContainerOption
{
    Q_OBJECT
    Q_PROPERTY(QPointF _plateCenterPos MEMBER _plateCenterPos)
    Q_PROPERTY(QPointF _plateLeftPos MEMBER _plateLeftPos)
    Q_PROPERTY(QPointF _plateRightPos MEMBER _plateRightPos)
    Q_PROPERTY(Code::RectNode* _plate MEMBER _plate)
    QML_ELEMENT
public:
    void SetSpeakerName(const QString& name) { _text->SetText(name); }
    virtual void SetPlatePosition(ActorSide side);

private:
    QPointF _plateCenterPos, _plateLeftPos, _plateRightPos;
    RectNode* _plate = nullptr;
};

// A plate that looks different in the centre.
class CentrePlateContainerOption : public CharContainerOption
{
    Q_OBJECT
    Q_PROPERTY(bool isCentred MEMBER _isCentred NOTIFY placed)
    QML_ELEMENT
public:
    void SetPlatePosition(ActorSide side) override;

signals:
    void placed();

private:
    bool _isCentred = false;
};

// An answer.
class ChooseContainerOption : public BaseContainerOption
{
    Q_OBJECT
    QML_ELEMENT
public:
    void SetLableText(const QString& text) { _text->SetText(text); }
    void SetFontSize(int size) { _text->SetSize(size); }
};

// A notice.
class PopupContainerOption : public BaseContainerOption
{
    Q_OBJECT
    QML_ELEMENT
public:
    void SetText(const QString& text) { _text->SetText(text); }
};

} // namespace Code
