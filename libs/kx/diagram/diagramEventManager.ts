/*
 * Connects pointer, keyboard and drag-and-drop input to the diagram. When a drag starts, the port
 * under the pointer is remembered, and until the drag ends it decides the source type, the dragged
 * data and whether a link is drawn. On the drop side, GetDropTargetType records what is under the
 * pointer; the payload and the drop markings read that record, so the target type has to be
 * determined before them. Keys go first to a visualization inside the focused node, then, for Tab,
 * to the controls of an item, and otherwise to the base class.
 */
import type { Peer } from '../plx/component/contract.ts';
import { Point } from '../plx/geom/point.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { CategoryRolloverHandler, type HighlightEvent } from '../plx/input/pointer/categoryRolloverHandler.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../plx/input/pointer/mouseEvent.ts';
import type { TouchResponse } from '../plx/input/touch/touchResponse.ts';
import { ToolkitUtils } from '../plx/scene/toolkitUtils.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { DiagramScene } from './diagramScene.ts';
import { DiagramLink } from './items/diagramLink.ts';
import { DiagramNode } from './items/diagramNode.ts';
import { isItem } from './navigation.ts';

const ACTIVE_DROP = 'kx-active-drop';
const INVALID_DROP = 'kx-invalid-drop';

/** Only delays the highlighting. The diagram itself dims items that aren't highlighted. */
class DiagramRolloverHandler extends CategoryRolloverHandler {
  /**
   * The mode changes inside the returned callback, not when the callback is requested, so a
   * callback that never runs changes nothing.
   */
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

/** Handles dragging nodes, dropping items on the diagram, and drawing links from the ports of nodes. */
export class DiagramEventManager extends EventManager<DiagramScene> {
  /**
   * Last object that the pointer moved over, kept so that its hover effect can be removed once
   * another object, or none, is hit.
   */
  #hovered: Peer | undefined;
  /** Whether a visualization inside the focused node receives the keys. */
  #isInside = false;
  /**
   * Last rollover that was processed, used to ignore repeated events for the same object and
   * direction.
   */
  #rollover: { readonly peer: Peer; readonly isOver: boolean } | undefined;
  /** Port from which the user is drawing a link. */
  #dragPort: Element | undefined;
  /**
   * Target recorded by GetDropTargetType. Undefined means that nothing is recorded, whereas a
   * record without a peer stands for the background.
   */
  #drop: { readonly peer: Peer | undefined; readonly port: Element | undefined } | undefined;

  override GetTouchResponse(): TouchResponse {
    return this.getComponent()?.getOptions().touchResponse ?? 'auto';
  }

  /** Whether a link is being drawn from a port. */
  get LinkCreationStarted(): boolean {
    return this.#dragPort !== undefined;
  }

  get dragPort(): Element | undefined {
    return this.#dragPort;
  }

  getDraggedNode(): DiagramNode | undefined {
    const dragged = this.DragSource?.getDragObject();
    return dragged instanceof DiagramNode ? dragged : undefined;
  }

  /** Keeps the keyboard focus on the item when the user clicks a control inside it. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    // Read before the base class handles the click, because the focus may be gone afterwards. It's
    // restored only in that case, so a focus that the click has set elsewhere is kept.
    const focus = this.getFocus();
    super.OnClick(event);
    if (!this.getFocus()) this.setFocus(focus);
  }

  /** Browsers don't always report that the pointer has left an item if the content moves and the pointer doesn't. */
  protected override OnMouseOver(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer !== this.#hovered) this.#hovered?.hideHoverEffect?.();
    this.#hovered = peer;
    super.OnMouseOver(event);
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const diagram = this.getComponent();
    const focus = this.getFocus();
    if (focus instanceof DiagramNode && this.#passKeyInside(event, focus)) {
      EventManager.consumeEvent(event);
      return true;
    }
    if (event.keyCode === ToolkitKeyboardEvent.TAB && focus && diagram) {
      // While the controls handle Tab, the focus stays among them. Otherwise they are disabled and
      // the item is brought into view before the base class processes the key.
      if (diagram.focusKeeper.controls.handleTab(event)) return true;
      diagram.focusKeeper.controls.disable();
      if (isItem(focus)) diagram.ensureObjInViewport(event, focus);
    }
    return super.ProcessKeyboardEvent(event);
  }

  protected override CreateCategoryRolloverHandler(callback: (event: HighlightEvent) => void): CategoryRolloverHandler {
    return new DiagramRolloverHandler(callback);
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const diagram = this.getComponent();
    const options = diagram?.getOptions();
    if (!diagram || options?.hoverBehavior !== 'dim') return;
    if (this.#rollover?.peer === peer && this.#rollover.isOver === isOver) return;
    this.#rollover = { peer, isOver };
    const categories = isOver ? [...(peer.getCategories?.() ?? [])] : [];
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    // Only a missing time is replaced by 200; a result of 0 is kept.
    const firstDelay = CSSStyle.getTimeMilliseconds(options.styleDefaults?.hoverBehaviorDelay) ?? 200;
    this.RolloverHandler.processEvent(event, () => diagram.getRootNodeObjects(), { firstDelay });
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  /**
   * Tab moves the focus from a node into the visualization inside it, and Shift+Tab back to the node. Returns whether
   * the key was handled.
   */
  #passKeyInside(event: ToolkitKeyboardEvent, node: DiagramNode): boolean {
    // Example: Tab on a node that shows its focus sets #isInside, and the inner manager gets the
    // key. An arrow key then keeps wasInside and goes there too. The next Tab, with or without
    // Shift, isn't entering, so it leaves.
    const inner = node.getInnerManager();
    const wasInside = this.#isInside;
    const isTab = event.keyCode === ToolkitKeyboardEvent.TAB;
    const isEntering = isTab && !event.shiftKey && !wasInside && node.isShowingKeyboardFocusEffect();
    // Without an inner manager the state falls back to false, so it can't stay set when the focus
    // moves to a node that has no visualization.
    this.#isInside = !!inner && (isTab ? isEntering : wasInside);
    if (this.#isInside) {
      if (isEntering) node.hideKeyboardFocusEffect();
      inner?.handleKeyboardEvent(event);
    } else if (inner && wasInside) {
      inner.hideKeyboardFocusEffect();
      this.showFocus(true);
      // Shift+Tab ends here, with the focus on the node. A plain Tab returns false, so
      // ProcessKeyboardEvent goes on and moves past the node.
      return event.shiftKey;
    }
    return this.#isInside;
  }

  /** Dragging a node must not pan the diagram. */
  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    super.OnMouseDown(event);
    // Checked after the base class has processed the press, and ends the drag of the canvas that
    // the same press may have begun.
    if (this.DragSource?.hasCandidate()) this.getComponent()?.getPanZoomCanvas()?.getEventManager().endDrag();
  }

  override IsDragCandidate(peer: Peer | undefined): boolean {
    // Empty option objects count as not set: a node can be dragged only if the options for nodes
    // or for ports have at least one key.
    const { nodes = {}, ports = {} } = this.getComponent()?.getOptions().dnd?.drag ?? {};
    return peer instanceof DiagramNode && [nodes, ports].some((options) => Object.keys(options).length > 0);
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    // Cleared first, so that no earlier port remains if the lookup throws, as `closest` does for
    // an invalid selector.
    this.#dragPort = undefined;
    const { clientX, clientY } = event.getNativeEvent();
    // The target of a native dragstart is the draggable element, not the innermost one under the
    // pointer, so the pressed element is looked up by its coordinates.
    const pressed = document.elementFromPoint(clientX, clientY);
    // Must be set before the base class starts the drag, because GetDragSourceType and
    // GetDragDataContexts depend on it.
    this.#dragPort = this.#getPort(pressed, 'drag');
    super.OnDndDragStart(event);
    // A cancelled dragstart is not followed by dragend, so the port has to be forgotten here or
    // LinkCreationStarted would stay true.
    if (event.getNativeEvent().defaultPrevented) this.#dragPort = undefined;
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    if (this.LinkCreationStarted) this.getComponent()?.ShowLinkCreationFeedback(event);
  }

  protected override OnDndDragEnd(event: ToolkitDragEvent): void {
    // The port remains known while the base class ends the drag, and is released together with the
    // feedback link even if that throws.
    try {
      super.OnDndDragEnd(event);
    } finally {
      this.#dragPort = undefined;
      this.getComponent()?.hideLinkCreationFeedback();
    }
  }

  override GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    if (!this.getDraggedNode()) return undefined;
    return this.#dragPort ? 'ports' : 'nodes';
  }

  override GetDragDataContexts(isCleaned = false): unknown {
    const node = this.getDraggedNode();
    if (!node) return [];
    const clean = (record: Readonly<Record<string, unknown>>) =>
      isCleaned ? ToolkitUtils.cleanDragDataContext(record) : record;
    const selected = this.#getDraggedNodes();
    // A port of a single node yields one object instead of an array. The cleaned form leaves out
    // the DOM element.
    if (this.#dragPort && selected.length < 2) {
      const dataContext = clean(node.getRendererContext());
      return isCleaned ? { dataContext } : { dataContext, portElement: this.#dragPort };
    }
    const zoom = this.getComponent()?.getPanZoomCanvas()?.getZoom() ?? 1;
    const topLeft = this.#getTopLeft(selected);
    return selected.map((one) => {
      const { x, y } = one.getKeyboardBoundingBox();
      // Dividing by the zoom turns distances on the screen into layout units. At zoom 2, boxes at
      // x 50 and 250 give offsets of 0 and 100.
      const nodeOffset = { x: (x - topLeft.x) / zoom, y: (y - topLeft.y) / zoom };
      return { ...clean(one.getRendererContext()), nodeOffset };
    });
  }

  override GetDropOffset({ pageX, pageY }: ToolkitDragEvent): Point | undefined {
    const dragged = this.#getDraggedNodes();
    if (dragged.length === 0) return undefined;
    const zoom = this.getComponent()?.getPanZoomCanvas()?.getZoom() ?? 1;
    const topLeft = this.#getTopLeft(dragged);
    const pointer = this.getCtx().pageToStageCoords(pageX, pageY);
    // Runs from the pointer to the corner of the dragged nodes, so it's negative for a pointer
    // inside them: a corner at 160 and a pointer at 180 give -20 at zoom 1.
    return new Point((topLeft.x - pointer.x) / zoom, (topLeft.y - pointer.y) / zoom);
  }

  override GetDropTargetType(event: ToolkitDragEvent): string | undefined {
    const peer = this.GetLogicalObject(event.target);
    const { target } = event.getNativeEvent();
    const port = peer instanceof DiagramNode && target instanceof Element ? this.#getPort(target, 'drop') : undefined;
    // Has to run before the new record is stored, because ClearDropEffect finds the old target in
    // #drop. Moving between two ports of one node also counts as a change.
    if (this.#drop && (this.#drop.peer !== peer || this.#drop.port !== port)) this.ClearDropEffect();
    this.#drop = { peer, port };
    if (!peer) return 'background';
    if (peer instanceof DiagramNode) return port ? 'ports' : 'nodes';
    return peer instanceof DiagramLink ? 'links' : undefined;
  }

  override GetDropEventPayload(event: ToolkitDragEvent): unknown {
    const diagram = this.getComponent();
    const pane = diagram?.getPanZoomCanvas()?.getContentPane();
    if (!diagram || !pane) return {};
    const offset = EventManager.readDropOffset(event.getNativeEvent().dataTransfer);
    const pointer = pane.stageToLocal(this.getCtx().pageToStageCoords(event.pageX, event.pageY));
    const origin = diagram.getLayoutOffset();
    // Subtracting the layout's offset leads from content to layout coordinates, and adding the
    // drag offset leads from the pointer to the corner of what is dropped. A pointer at 1020 in
    // the layout with an offset of -20 gives 1000.
    const position = { x: pointer.x - origin.x + offset.x, y: pointer.y - origin.y + offset.y };
    const { peer, port } = this.#drop ?? {};
    if (peer instanceof DiagramLink) return { ...position, linkContext: peer.getRendererContext() };
    if (!(peer instanceof DiagramNode)) return position;
    // Measured in the content pane, like the pointer, so that the difference is a position
    // relative to the node's corner.
    const { x, y } = peer.getKeyboardBoundingBox(pane);
    const context = peer.getRendererContext();
    return {
      ...position,
      ...(port ? { dataContext: context, portElement: port } : { nodeContext: context }),
      nodeX: pointer.x - x + offset.x,
      nodeY: pointer.y - y + offset.y,
    };
  }

  protected override ShowDropEffect(): void {
    this.#markDrop(ACTIVE_DROP);
  }

  protected override ShowRejectedDropEffect(): void {
    this.#markDrop(INVALID_DROP);
  }

  protected override ClearDropEffect(): void {
    const { peer, port } = this.#drop ?? {};
    this.#drop = undefined;
    // The record doesn't say which of the two classes was shown, so both are removed.
    for (const name of [ACTIVE_DROP, INVALID_DROP]) {
      this.getComponent()?.getPanZoomCanvas()?.getBackgroundPane().removeClassName(name);
      port?.classList.remove(name);
    }
    if (peer instanceof DiagramNode) peer.clearDropEffect();
    if (peer instanceof DiagramLink) peer.hideHoverEffect();
  }

  #markDrop(className: string): void {
    const { peer, port } = this.#drop ?? {};
    const background = this.getComponent()?.getPanZoomCanvas()?.getBackgroundPane();
    // The same target can change between accepted and rejected, so the opposite class is removed
    // first.
    const other = className === ACTIVE_DROP ? INVALID_DROP : ACTIVE_DROP;
    background?.removeClassName(other);
    port?.classList.remove(other);
    // The most specific target is marked. The port comes first because the peer is a node in that
    // case too. A link shows its hover effect for either class.
    if (port) port.classList.add(className);
    else if (peer instanceof DiagramNode) peer.showDropEffect(className);
    else if (peer instanceof DiagramLink) peer.showHoverEffect();
    else background?.addClassName(className);
  }

  /** Returns the port at an element: the part of a node where links can start or end. */
  #getPort(element: Element | null, kind: 'drag' | 'drop'): Element | undefined {
    const ports = this.getComponent()?.getOptions().dnd?.[kind]?.ports;
    const selector = ports && 'selector' in ports && typeof ports.selector === 'string' ? ports.selector : undefined;
    // `closest` also matches the element itself. Its null becomes undefined, the value that #drop
    // uses for "no port".
    return (selector && element?.closest(selector)) || undefined;
  }

  /** Returns all selected nodes if the dragged one is among them, otherwise only the dragged one. */
  #getDraggedNodes(): readonly DiagramNode[] {
    const node = this.getDraggedNode();
    const selected = this.getSelectionHandler()?.getSelection() ?? [];
    const nodes = selected.filter((peer) => peer instanceof DiagramNode);
    if (!node) return [];
    // With a and b selected, dragging a yields both, while dragging c yields only c. Selected
    // links are left out.
    return selected.length > 1 && nodes.includes(node) ? nodes : [node];
  }

  #getTopLeft(nodes: readonly DiagramNode[]): Point {
    const boxes = nodes.map((node) => node.getKeyboardBoundingBox());
    // The two minima may come from different nodes: corners (0, 50) and (100, 0) give (0, 0). The
    // list must not be empty, or the result is infinite; both callers return early without a
    // dragged node.
    return new Point(Math.min(...boxes.map(({ x }) => x)), Math.min(...boxes.map(({ y }) => y)));
  }
}
