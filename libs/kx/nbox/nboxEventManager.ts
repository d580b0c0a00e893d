import type { Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import { CategoryRolloverHandler, type HighlightEvent } from '../plx/input/pointer/categoryRolloverHandler.ts';
import type { ToolkitMouseEvent } from '../plx/input/pointer/mouseEvent.ts';
import type { ToolkitTouchEvent } from '../plx/input/touch/touchEvent.ts';
import { TouchManager } from '../plx/input/touch/touchManager.ts';
import type { TouchResponse } from '../plx/input/touch/touchResponse.ts';
import type { Displayable } from '../plx/scene/displayable.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { NBox } from './nbox.ts';
import { NBoxCategoryNode } from './parts/categoryNode.ts';
import { FocusablePart } from './parts/focusable.ts';
import { SelectablePart } from './parts/selectable.ts';

const { ENTER, ESCAPE, SPACE, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;

interface Openable extends Peer {
  handleDoubleClick(): void;
}

const isOpenable = (peer: Peer | undefined): peer is Openable =>
  !!peer && 'handleDoubleClick' in peer && typeof peer.handleDoubleClick === 'function';

/** Only adds the delay. The n-box itself dims its nodes, because it also updates the counts in bubbles. */
class NBoxRolloverHandler extends CategoryRolloverHandler {
  protected override GetRolloverCallback(event: HighlightEvent): () => void {
    return () => {
      this.SetHighlightMode(true);
      this.FireCallback(event);
    };
  }

  protected override GetRolloutCallback(event: HighlightEvent): () => void {
    return () => {
      this.SetHighlightModeTimeout();
      this.FireCallback(event);
    };
  }
}

/** Opens cells and groups, and dims nodes that have nothing in common with the hovered one. */
export class NBoxEventManager extends EventManager<NBox> {
  /** If the user can scroll through nodes, a touch may be meant to scroll. */
  override GetTouchResponse(): TouchResponse {
    const nbox = this.getComponent();
    if (nbox?.isScrolling()) return 'touchHold';
    return nbox?.getOptions().touchResponse ?? 'auto';
  }

  /** A long press that turns into scrolling selects nothing, unless it starts a drag. */
  override HandleImmediateTouchMoveInternal(event: ToolkitTouchEvent): void {
    if (this.DragSource?.hasCandidate() || !this.getComponent()?.isScrolling()) return;
    const touches = this.getTouchManager();
    for (const touch of event.changedTouches) {
      const { hasRested, touchMoved } = touches.getTouchInfo(touch.identifier) ?? {};
      if (hasRested && touchMoved) touches.performAssociatedTouchEnd(touch, TouchManager.HOVER_TOUCH_KEY);
    }
  }

  /** Treats each part as one element, whichever of its shapes is under the pointer. */
  override UpdateActiveElement(peer: Peer, displayable?: Displayable): void {
    super.UpdateActiveElement(peer, peer instanceof FocusablePart ? undefined : displayable);
  }

  /** Updates the active element after the click, when the new selection state is known. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    super.OnClick(event);
    if (peer instanceof SelectablePart && peer.isDescendantOf(this.getCtx().getStage())) this.UpdateActiveElement(peer);
  }

  /** A click opens a bubble immediately if it can't be selected. */
  protected override OnClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer instanceof NBoxCategoryNode && !peer.isSelectable()) peer.openDrawer();
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (isOpenable(peer) && peer.isDoubleClickable?.()) peer.handleDoubleClick();
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const focus = this.getFocus();
    const isClosing = event.keyCode === ESCAPE && this.getComponent()?.isCovered();
    if (event.keyCode === ENTER && isOpenable(focus)) focus.handleDoubleClick();
    else if (isClosing) this.getComponent()?.closeTop();
    else {
      const isSelecting = event.keyCode === SPACE && event.ctrlKey;
      return isSelecting && !(focus instanceof SelectablePart) ? false : super.ProcessKeyboardEvent(event);
    }
    EventManager.consumeEvent(event);
    return true;
  }

  protected override CreateCategoryRolloverHandler(callback: (event: HighlightEvent) => void): CategoryRolloverHandler {
    return new NBoxRolloverHandler(callback);
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const nbox = this.getComponent();
    const options = nbox?.getOptions();
    if (!nbox || options?.hoverBehavior !== 'dim') return;
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    const firstDelay = CSSStyle.getTimeMilliseconds(options.styleDefaults?.hoverBehaviorDelay) ?? 200;
    this.RolloverHandler.processEvent(event, () => nbox.getNodeDisplayables(), { firstDelay });
  }
}

/** Arrow keys move between parts. The keys "[" and "]" move into and out of a cell or drawer. */
export class NBoxKeyboardHandler extends KeyboardHandler {
  override isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    return super.isNavigationEvent(event) || event.keyCode === OPEN_BRACKET || event.keyCode === CLOSE_BRACKET;
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: ToolkitKeyboardEvent): boolean {
    return keyCode === SPACE && ctrlKey;
  }
}
