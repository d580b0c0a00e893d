import type { Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboardHandler.ts';
import type { ToolkitMouseEvent } from '../plx/input/mouseEvent.ts';
import { PeerManager } from '../plx/input/peerManager.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { NBox } from './nbox.ts';
import { NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxNode } from './parts/nboxNode.ts';

const { ENTER, ESCAPE, SPACE, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;

interface Openable extends Peer {
  handleDoubleClick(): void;
}

const isOpenable = (peer: Peer | undefined): peer is Openable =>
  !!peer && 'handleDoubleClick' in peer && typeof peer.handleDoubleClick === 'function';

/** Opens cells and groups, and dims what has nothing in common with the node under the pointer. */
export class NBoxEventManager extends EventManager<NBox> {
  /** A bubble that can't be selected opens at once. */
  protected override OnClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer instanceof NBoxCategoryNode && !peer.isSelectable()) peer.openDrawer();
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (isOpenable(peer) && peer.isDoubleClickable?.()) peer.handleDoubleClick();
  }

  protected override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const focus = this.getFocus();
    const isClosing = event.keyCode === ESCAPE && this.getComponent()?.isCovered();
    if (event.keyCode === ENTER && isOpenable(focus)) focus.handleDoubleClick();
    else if (isClosing) this.getComponent()?.closeTop();
    else {
      const isPlain = focus instanceof NBoxNode || focus instanceof NBoxCategoryNode;
      return event.keyCode === SPACE && event.ctrlKey && !isPlain ? false : super.ProcessKeyboardEvent(event);
    }
    PeerManager.consumeEvent(event);
    return true;
  }

  protected override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const nbox = this.getComponent();
    const options = nbox?.getOptions();
    if (!nbox || options?.hoverBehavior !== 'dim') return;
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    options.highlightedCategories = categories;
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    this.RolloverHandler.processEvent(event, () => nbox.getNodeDisplayables(), {
      firstDelay: CSSStyle.getTimeMilliseconds(options.styleDefaults?.hoverBehaviorDelay) ?? 200,
      isAnyMatch: options.highlightMatch === 'any',
      alpha: options.styleDefaults?.nodeDefaults?.alphaFade ?? 1,
    });
  }
}

/** Arrows lead from one to the next, and the brackets into a cell or a drawer and out again. */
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
