import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { type PointerEvents, SvgDocumentUtils } from '../../plx/input/svgDocumentUtils.ts';
import { ToolkitTouchEvent } from '../../plx/input/touch/touchEvent.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { TreeViewEventManager } from '../hierarchyEventManager.ts';
import { TreeNodePeer } from '../treeNode.ts';
import type { Sunburst } from './sunburst.ts';
import { SunburstNode } from './sunburstNode.ts';

const { LEFT_ARROW, RIGHT_ARROW, ENTER, isPlus, isEquals, isMinus } = ToolkitKeyboardEvent;

const STEP = (5 * Math.PI) / 180;

/** The ring around the sunburst that the user drags to rotate it. */
export class RotationPeer implements Peer {
  isUnrelatedToSelection(): boolean {
    return true;
  }
}

function nodeOf(peer: Peer | undefined): SunburstNode | undefined {
  const node = peer instanceof TreeNodePeer ? peer.node : peer;
  return node instanceof SunburstNode ? node : undefined;
}

/** Also lets the user rotate the sunburst, and expand and collapse its nodes. */
export class SunburstEventManager extends TreeViewEventManager<Sunburst> {
  #removeRotationListeners: (() => void) | undefined;
  #tappedNode: SunburstNode | undefined;

  /** The listeners for rotating come first, so that a touch on the ring doesn't also hover over nodes. */
  override addListeners(node: Displayable | undefined): void {
    if (node) {
      this.#removeRotationListeners = SvgDocumentUtils.addDragListeners(node, {
        start: (event) => this.#startRotation(event),
        move: (event) => this.#continueRotation(event),
        end: () => this.getComponent()?.__endRotation(),
      });
    }
    super.addListeners(node);
  }

  protected override RemoveListeners(node: Displayable): void {
    this.#removeRotationListeners?.();
    this.#removeRotationListeners = undefined;
    super.RemoveListeners(node);
  }

  /** The button of a node is part of it, so the node stays hovered when the pointer moves between the two. */
  override ProcessRolloverEvent(event: BaseEvent, peer: Peer, isOver: boolean): void {
    const node = nodeOf(peer);
    super.ProcessRolloverEvent(event, node ?? peer, isOver);
    if (!this.isByTouch) node?.showButton(isOver);
  }

  /** On touch devices, a tapped node shows its button until the user taps another node. */
  protected override OnClickInternal(event: ToolkitMouseEvent): void {
    super.OnClickInternal(event);
    const node = nodeOf(this.GetLogicalObject(event.target));
    if (!this.isByTouch || node === this.#tappedNode) return;
    this.#tappedNode?.showButton(false);
    this.#tappedNode = node;
    node?.showButton(true);
  }

  /** Shows the button, so that a user who has just collapsed a node can expand it again at the same place. */
  override showFocus(isMarked: boolean): void {
    super.showFocus(isMarked);
    nodeOf(this.getFocus())?.showButton(true);
  }

  #startRotation(event: PointerEvents): boolean {
    const position = SvgDocumentUtils.getPagePosition(event);
    const isPrimaryPointer = event instanceof ToolkitTouchEvent ? event.touches.length === 1 : event.button === 0;
    if (!position || !isPrimaryPointer || !(this.GetLogicalObject(event.target) instanceof RotationPeer)) return false;
    const { x, y } = this.getCtx().pageToStageCoords(position.pageX, position.pageY);
    if (event instanceof ToolkitTouchEvent) event.blockTouchHold();
    this.getComponent()?.__startRotation(x, y);
    return true;
  }

  /** Stops the event, so that nodes under the pointer don't react and the page doesn't scroll. */
  #continueRotation(event: PointerEvents): void {
    const position = SvgDocumentUtils.getPagePosition(event);
    if (!position) return;
    const { x, y } = this.getCtx().pageToStageCoords(position.pageX, position.pageY);
    this.getComponent()?.__continueRotation(x, y);
    event.stopPropagation();
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const sunburst = this.getComponent();
    const focus = this.getFocus();
    if (!sunburst || !this.#handleKey(sunburst, focus, event)) return super.ProcessKeyboardEvent(event);
    EventManager.consumeEvent(event);
    return true;
  }

  #handleKey(sunburst: Sunburst, focus: Peer | undefined, event: ToolkitKeyboardEvent): boolean {
    const { keyCode, altKey, shiftKey, ctrlKey } = event;
    if (focus instanceof SunburstNode && focus.isExpandCollapseEnabled()) {
      const isOpen = focus.isDisclosed();
      const isToggled = (ctrlKey && keyCode === ENTER) || (isOpen ? isMinus(event) : isPlus(event) || isEquals(event));
      if (isToggled) sunburst.expandCollapseNode(focus);
      if (isToggled) return true;
    }
    const isRotationKey = altKey && shiftKey && !ctrlKey && (keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW);
    if (!isRotationKey || !sunburst.__isRotationEnabled()) return false;
    sunburst.__setRotationAnchor(0);
    sunburst.__rotate(keyCode === LEFT_ARROW ? -STEP : STEP);
    sunburst.__endRotation();
    return true;
  }
}
