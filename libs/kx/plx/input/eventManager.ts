import type { ComponentEvent, EventCallback, Id, ManagedComponent, Peer } from '../component/contract.ts';
import { Point } from '../geom/point.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { ListenerOptions, ToolkitEvent } from '../scene/listeners.ts';
import { Agent } from '../util/agent.ts';
import { associate, type FoundPeer, findPeer } from './associations.ts';
import type { BaseEvent } from './baseEvent.ts';
import type { DragSource } from './drag/dragSource.ts';
import { DROP_OFFSET_X_DATA_TYPE, DROP_OFFSET_Y_DATA_TYPE, ItemDrags, readDropOffset } from './drag/itemDrags.ts';
import { EventFactory } from './eventFactory.ts';
import type { ItemMenu, ItemMenuEntry } from './itemMenu.ts';
import { ItemTips } from './itemTips.ts';
import { type ComponentKeyboardHandler, ItemFocus } from './keyboard/itemFocus.ts';
import type { ToolkitKeyboardEvent } from './keyboard/keyboardEvent.ts';
import type { KeyboardHandler } from './keyboard/keyboardHandler.ts';
import { CategoryRolloverHandler, type HighlightEvent } from './pointer/categoryRolloverHandler.ts';
import { ClickDelay, DoubleTap } from './pointer/clickDelay.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from './pointer/mouseEvent.ts';
import { findCurrentNode, findShape, type ItemShape } from './pressedShape.ts';
import type { SelectionHandler } from './selectionHandler.ts';
import type { ComponentTouchEvent } from './touch/componentTouchEvent.ts';
import { TapSelection } from './touch/tapSelection.ts';
import type { ToolkitTouchEvent } from './touch/touchEvent.ts';
import { TouchHover } from './touch/touchHover.ts';
import type { TouchManager } from './touch/touchManager.ts';
import { isInScrollingPage, type TouchResponse } from './touch/touchResponse.ts';

const TOOLTIP_DISPLAYED = 'tooltipDisplayed';

interface DelayedClick {
  readonly pageX: number;
  readonly pageY: number;
  readonly event: ToolkitMouseEvent;
  /** The shape that the user has clicked. */
  readonly shape: ItemShape | undefined;
}

/** Notes that managers add to a browser event, for managers of outer components that handle the event after them. */
const notes = new WeakMap<Event, Map<string, unknown>>();

/**
 * Translates user input into actions on the items of a component. Each component has its own manager, which knows the
 * item that a node represents. The manager handles clicks, taps and the mouse itself. Five parts handle the rest:
 *
 * - `ItemTips` shows the tooltips of items.
 * - `TapSelection` selects tapped items, and manages the menu for the selection.
 * - `TouchHover` handles fingers that rest on an item or move over it.
 * - `ItemFocus` handles keys, and knows which item has the keyboard focus.
 * - `ItemDrags` lets users drag items out of the component, and drop others on it.
 *
 * Components override the hooks. Their names begin with a capital letter, and most of them do nothing here. The parts
 * call the manager for everything that a component can customize.
 */
export class EventManager<Component extends ManagedComponent = ManagedComponent> implements ComponentKeyboardHandler {
  static readonly CLEAR_SELECTION_ACTION_TYPE = 'clearSelectionActionType';
  static readonly DROP_OFFSET_X_DATA_TYPE = DROP_OFFSET_X_DATA_TYPE;
  static readonly DROP_OFFSET_Y_DATA_TYPE = DROP_OFFSET_Y_DATA_TYPE;
  /** Returns the distance between the pointer and the corner of the dragged item, even before the drop. */
  static readonly readDropOffset = readDropOffset;

  /**
   * Whether the component handles touches instead of a mouse. This never changes during its lifetime. It always handles
   * keys, because tablets can have keyboards too.
   */
  protected readonly isByTouch = Agent.isTouchDevice();
  readonly #context: Context;
  readonly #callback: EventCallback | undefined;
  readonly #component: Component | undefined;
  readonly #listenerRemovers = new Map<Displayable, (() => void)[]>();
  readonly #tips = new ItemTips(this);
  readonly #selection = new TapSelection(this);
  readonly #hover = new TouchHover(this, this.#selection);
  readonly #focus = new ItemFocus(this);
  readonly #drags = new ItemDrags(this);
  readonly #clicks = new ClickDelay<DelayedClick>(({ event, shape }) => {
    if (shape && !shape.node.isDescendantOf(this.#context.getStage())) {
      event.target = findCurrentNode(this.#context.getStage(), shape);
      if (!event.target) return;
    }
    if (this.isByTouch) this.#click(event);
    else this.OnClick(event);
  });
  readonly #doubleTap = new DoubleTap();
  /** Waits for the next touch while a tapped item is shown as hovered. */
  #nextTouchListener: AbortController | undefined;
  /** Waits for the pointer to move after a tooltip was shown again. */
  #nextMoveListener: AbortController | undefined;
  #isTooltipEnabled = true;
  /**
   * Position of the pointer for which the tooltip was shown. Stays set if only a new drawing has hidden the tooltip.
   */
  #tooltipPosition: Point | undefined;
  /** Latest position of the mouse, and the item there if it has received no "mousemove" yet. */
  #mouse: { readonly x: number; readonly y: number; readonly peer?: Peer | undefined } = {
    x: Number.NaN,
    y: Number.NaN,
  };
  #selectionHandler: SelectionHandler | undefined;
  #rolloverHandler: CategoryRolloverHandler | undefined;

  constructor(context: Context, callback?: EventCallback, component?: Component) {
    this.#context = context;
    this.#callback = callback;
    this.#component = component;
  }

  /** Marks an event as handled by the drawing. Neither the browser nor outer components will handle it. */
  static consumeEvent(event: BaseEvent | undefined): void {
    event?.preventDefault();
    event?.stopPropagation();
  }

  getCtx(): Context {
    return this.#context;
  }

  getComponent(): Component | undefined {
    return this.#component;
  }

  FireEvent(event: ComponentEvent, source?: Displayable): void {
    this.#callback?.(event, source);
  }

  /** Dispatches an event to the listeners of the drawing itself. */
  DispatchElementEvent(type: string, detail?: unknown): void {
    this.#context.getSvgDocument().dispatchEvent(new CustomEvent(type, { detail }));
  }

  /** Stops everything that would otherwise continue after the component is destroyed. */
  destroy(): void {
    this.#clicks.cancel();
    this.#nextTouchListener?.abort();
    this.#nextMoveListener?.abort();
    for (const node of [...this.#listenerRemovers.keys()]) this.RemoveListeners(node);
    this.#hover.destroy();
    this.#focus.stopWaiting();
    this.#selection.setMenu(undefined);
    this.#rolloverHandler?.destroy();
    this.#tips.stopListening();
  }

  // Items, and the notes that managers add to an event.

  /**
   * If a node has several peers of this manager, the first one counts. `isReplacing` first removes the node's existing
   * peers, including those of other managers.
   */
  associate(node: Displayable | undefined, peer: Peer | undefined, isReplacing = false): void {
    if (node) associate(this, node, peer, isReplacing);
  }

  /** Returns the item that the node or one of its ancestors represents. */
  GetLogicalObject(node: Displayable | undefined, isThisNodeOnly = false): Peer | undefined {
    return this.GetLogicalObjectAndDisplayable(node, isThisNodeOnly).logicalObject;
  }

  GetLogicalObjectAndDisplayable(node: Displayable | undefined, isThisNodeOnly = false): FoundPeer {
    return findPeer(this, node, isThisNodeOnly);
  }

  GetEventInfo(event: BaseEvent | undefined, key: string): unknown {
    return event && notes.get(event.getNativeEvent())?.get(this.#noteKey(event, key));
  }

  SetEventInfo(event: BaseEvent | undefined, key: string, value: unknown): void {
    if (!event) return;
    const eventNotes = notes.get(event.getNativeEvent()) ?? new Map<string, unknown>();
    notes.set(event.getNativeEvent(), eventNotes.set(this.#noteKey(event, key), value));
  }

  /**
   * A browser event can be handled under several types, such as "touchmove" and "touchhovermove". Returns whether each
   * type has its own note.
   */
  StoreInfoByEventType(key: string): boolean {
    return key !== TOOLTIP_DISPLAYED;
  }

  #noteKey(event: BaseEvent, key: string): string {
    return this.StoreInfoByEventType(key) ? `${event.type}/${key}` : key;
  }

  // Listeners.

  /** Starts listening on a node, usually the component. */
  addListeners(node: Displayable | undefined): void {
    if (node && this.isByTouch) {
      this.#selection.setMenu(this.#context.getCustomTooltipManager());
      this.Listen<ToolkitMouseEvent>(node, 'click', (event) => this.OnTap(event));
      this.ListenToTouches(node);
    } else if (node) this.#listenToMouse(node);
    if (node) this.#listenToKeys(node);
    if (!this.isDndSupported()) return;
    this.#drags.listen({
      dragstart: (event) => this.OnDndDragStart(event),
      drag: (event) => this.OnDndDrag(event),
      dragend: (event) => this.OnDndDragEnd(event),
      dragenter: (event) => this.OnDndDragEnter(event),
      dragover: (event) => this.OnDndDragOver(event),
      dragleave: (event) => this.OnDndDragLeave(event),
      drop: (event) => this.OnDndDrop(event),
    });
  }

  removeListeners(node: Displayable | undefined, keepsTooltip = false): void {
    if (!node) return;
    if (!keepsTooltip) this.hideTooltip();
    this.RemoveListeners(node);
  }

  protected RemoveListeners(node: Displayable): void {
    for (const remove of this.#listenerRemovers.get(node) ?? []) remove();
    this.#listenerRemovers.delete(node);
    this.#hover.resetTouches();
    this.#drags.stopListening();
  }

  /** Listens until `RemoveListeners` is called for the same node. */
  protected Listen<E extends ToolkitEvent>(
    node: Displayable,
    type: string,
    listener: (event: E) => void,
    options?: ListenerOptions,
  ): void {
    node.addEvtListener(type, listener, options);
    const removers = this.#listenerRemovers.get(node) ?? [];
    removers.push(() => node.removeEvtListener(type, listener, options));
    this.#listenerRemovers.set(node, removers);
  }

  protected ListenToTouches(node: Displayable): void {
    this.Listen<ToolkitTouchEvent>(node, 'touchstart', (event) => this.#hover.start(event));
    // Not passive, because a hovering finger must not scroll the page.
    this.Listen<ToolkitTouchEvent>(node, 'touchmove', (event) => this.#hover.move(event), { passive: false });
    this.Listen<ToolkitTouchEvent>(node, 'touchend', (event) => this.#hover.end(event));
  }

  #listenToMouse(node: Displayable): void {
    const isDoubleClickable = ({ target }: BaseEvent) => !!this.GetLogicalObject(target)?.isDoubleClickable?.();
    this.Listen<ToolkitMouseEvent>(node, 'click', (event) => {
      if (isDoubleClickable(event)) this.#delay(event);
      else this.OnClick(event);
    });
    this.Listen<ToolkitMouseEvent>(node, 'dblclick', (event) => {
      const isDouble = this.#clicks.takeDoubleClick();
      if (isDouble || !isDoubleClickable(event)) this.OnDblClick(event);
    });
    this.Listen<ToolkitMouseEvent>(node, 'contextmenu', (event) => this.OnContextMenu(event));
    this.Listen<ToolkitMouseEvent>(node, 'mousemove', (event) => {
      const isForItem = this.#isMouseMoved(event) || this.GetLogicalObject(event.target) === this.#mouse.peer;
      if (isForItem) this.#mouse = { x: event.pageX, y: event.pageY };
      this.OnMouseMove(event);
    });
    this.Listen<ToolkitMouseEvent>(node, 'mouseover', (event) => this.PreOnMouseOver(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseout', (event) => this.PreOnMouseOut(event));
    this.Listen<ToolkitMouseEvent>(node, 'mousedown', (event) => this.PreOnMouseDown(event));
    this.Listen<ToolkitMouseEvent>(node, 'mouseup', (event) => this.OnMouseUp(event));
    this.Listen<ToolkitMouseEvent>(node, 'wheel', (event) => this.OnMouseWheel(event), { passive: false });
  }

  #listenToKeys(node: Displayable): void {
    this.Listen<ToolkitKeyboardEvent>(node, 'keydown', (event) => this.OnKeyDown(event));
    this.Listen<ToolkitKeyboardEvent>(node, 'keyup', (event) => this.OnKeyUp(event));
    this.Listen<BaseEvent>(node, 'focus', (event) => this.OnFocus(event));
    this.Listen<BaseEvent>(node, 'blur', (event) => this.OnBlur(event));
  }

  // Clicks and taps.

  /** Handles a tap like a click. Also shows the tooltip of the item until the next touch. */
  protected OnTap(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (this.#doubleTap.isSecond(peer)) {
      // If the taps were slow, the first one has already changed the selection of the item. This changes it back.
      if (peer?.isDoubleClickable?.() && peer.isSelectable?.() && !this.#clicks.isWaiting) {
        this.ProcessSelectionEventHelper(peer, true);
      }
      this.OnDblClick(event);
    } else if (peer?.isDoubleClickable?.()) this.#delay(event);
    else this.#click(event);
  }

  #delay(event: ToolkitMouseEvent): void {
    const { pageX, pageY } = event;
    this.#clicks.add({ pageX, pageY, event, shape: findShape(event.target) });
  }

  #click(event: ToolkitMouseEvent): void {
    this.OnClick(event);
    // The click may have replaced the drawing.
    if (!event.target?.isDescendantOf(this.#context.getStage())) return;
    this.OnMouseMove(event);
    if (!this.IsTapShown()) return;
    this.OnMouseOver(event);
    this.#nextTouchListener?.abort();
    this.#nextTouchListener = new AbortController();
    const { signal } = this.#nextTouchListener;
    document.addEventListener('pointerdown', () => this.PreOnMouseOut(event), { capture: true, once: true, signal });
  }

  /** Whether the tap has shown something that the next touch hides. */
  protected IsTapShown(): boolean {
    return this.#context.getTooltipManager().isShown();
  }

  protected OnClick(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    this.OnClickInternal(event);
    if (this.isByTouch) this.#selection.tap(peer, event.target, new Point(event.pageX, event.pageY));
    else this.ProcessSelectionEventHelper(peer, event.ctrlKey);
    this.#focus.shouldMark = false;
    if (peer?.getNextNavigable && this.getKeyboardHandler()) this.setFocusObj(peer.getNextNavigable(event));
  }

  protected OnClickInternal(_event: ToolkitMouseEvent): void {}

  protected OnDblClick(event: ToolkitMouseEvent): void {
    this.#clicks.cancel();
    this.OnDblClickInternal(event);
  }

  protected OnDblClickInternal(_event: ToolkitMouseEvent): void {}

  protected OnContextMenu(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer?.getNextNavigable) this.setFocus(peer);
    if (this._processActionPopup(event.target, new Point(event.pageX, event.pageY))) event.preventDefault();
    // On a Mac, the menu of a selected item applies to all selected items.
    const keepsSelection = Agent.os === 'mac' && peer?.isSelected?.();
    if (peer?.isSelectable?.() && !keepsSelection) this.ProcessSelectionEventHelper(peer, event.ctrlKey);
  }

  // Mouse.

  protected OnMouseMove(event: ToolkitMouseEvent): void {
    this.#showTooltip(event);
  }

  #showTooltip(event: ToolkitMouseEvent): void {
    const { logicalObject: peer, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    if (peer) this.ProcessObjectTooltip(event, event.pageX, event.pageY, peer, displayable);
  }

  protected PreOnMouseOver(event: ToolkitMouseEvent): void {
    // Browsers send no "mouseout" for a node that was removed under the pointer, such as a text that is redrawn.
    const previousPeer = this.GetLogicalObject(event.relatedTarget);
    if (previousPeer && previousPeer !== this.GetLogicalObject(event.target))
      this.getSelectionHandler(previousPeer)?.processMouseOut(previousPeer);
    const peer = this.GetLogicalObject(event.target);
    const isMoved = this.#isMouseMoved(event);
    const isMoveMissing = !isMoved && peer !== undefined && peer === this.#mouse.peer;
    this.#mouse = { x: event.pageX, y: event.pageY, peer: isMoved ? peer : undefined };
    const focus = this.getFocus();
    this.OnMouseOver(event);
    // If the item was only drawn again under a resting mouse, a keyboard user is still at another one.
    if (!isMoved && focus !== peer && focus?.isShowingKeyboardFocusEffect?.()) this.UpdateActiveElement(focus);
    // The hover effect can put the node into another group. Then browsers send the "mousemove" to the old group, and
    // another "mouseover" to the node.
    if (isMoveMissing) {
      this.OnMouseMove(event);
      return;
    }
    // If an item is drawn again under a resting pointer, browsers don't send "mousemove".
    const { x, y } = this.#tooltipPosition ?? {};
    if (event.pageX !== x || event.pageY !== y) return;
    this.#showTooltip(event);
    // Nor do they send "mouseout" if the old item was removed after this event.
    this.#nextMoveListener?.abort();
    this.#nextMoveListener = new AbortController();
    const options = { capture: true, once: true, signal: this.#nextMoveListener.signal };
    document.addEventListener('mousemove', () => this.hideTooltip(), options);
  }

  #isMouseMoved({ pageX, pageY }: ToolkitMouseEvent): boolean {
    return pageX !== this.#mouse.x || pageY !== this.#mouse.y;
  }

  protected OnMouseOver(event: ToolkitMouseEvent): void {
    const { logicalObject: peer, displayable } = this.GetLogicalObjectAndDisplayable(event.target);
    if (!peer) return;
    this.getSelectionHandler(peer)?.processMouseOver(peer);
    this.ProcessRolloverEvent(event, peer, true);
    this.UpdateActiveElement(peer, displayable);
  }

  /** Ignores movements between two nodes of the same item. */
  protected PreOnMouseOut(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (!peer || peer !== this.GetLogicalObject(event.relatedTarget)) this.OnMouseOut(event);
  }

  protected OnMouseOut(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (!peer || peer === this.GetLogicalObject(event.relatedTarget)) return;
    this.getSelectionHandler(peer)?.processMouseOut(peer);
    this.ProcessRolloverEvent(event, peer, false);
    this.hideTooltip();
  }

  protected PreOnMouseDown(event: ToolkitMouseEvent): void {
    this.OnMouseDown(event);
  }

  protected OnMouseDown(event: ToolkitMouseEvent): void {
    this.#selection.closeMenu();
    this.SetDragCandidate(event);
  }

  protected OnMouseUp(_event: ToolkitMouseEvent): void {}

  /** Overrides can prevent the page from scrolling. */
  protected OnMouseWheel(_event: ToolkitMouseEvent): void {}

  // Tooltips.

  setTooltipsEnabled(isEnabled: boolean): void {
    this.#isTooltipEnabled = isEnabled;
  }

  /** Overrides can return different values for each item. */
  getTooltipsEnabled(_peer?: Peer): boolean {
    return this.#isTooltipEnabled;
  }

  /** Shows only one tooltip for each event. Items of nested components come before those of outer ones. */
  ProcessObjectTooltip(event: BaseEvent, pageX: number, pageY: number, peer: Peer, target?: Displayable): void {
    if (this.GetEventInfo(event, TOOLTIP_DISPLAYED)) return;
    if (this.#tips.show(pageX, pageY, peer, target)) {
      this.SetEventInfo(event, TOOLTIP_DISPLAYED, true);
      this.#tooltipPosition = new Point(pageX, pageY);
    } else this.hideTooltip();
  }

  /**
   * Shows the tooltip again if a new drawing has hidden it. Needed for nodes that stay in place, because browsers send
   * no events for them.
   */
  restoreTooltip(peer: Peer, target: Displayable): void {
    const { x, y } = this.#tooltipPosition ?? {};
    if (x !== undefined && y !== undefined) this.#tips.show(x, y, peer, target);
  }

  hideTooltip(): void {
    this.#tooltipPosition = undefined;
    this.#tips.hide();
  }

  /** Tells screen readers which item the user is at. Without `displayable`, uses the node that the peer returns. */
  UpdateActiveElement(peer: Peer, displayable?: Displayable): void {
    this.#tips.updateActiveElement(peer, displayable);
  }

  TooltipLaunched(_content: unknown, _color: string | undefined): void {}
  TooltipHidden(): void {}

  // Selection, and highlighting of items that are related to the one under the pointer.

  setSelectionHandler(handler: SelectionHandler | undefined): void {
    this.#selectionHandler = handler;
  }

  /** Components with several selections return the one that the item belongs to. */
  getSelectionHandler(_peer?: Peer): SelectionHandler | undefined {
    return this.#selectionHandler;
  }

  ProcessSelectionEventHelper(peer: Peer | undefined, isAdding: boolean): void {
    if (this.getSelectionHandler(peer)?.processClick(peer, isAdding)) this.fireSelectionEvent(peer);
  }

  selectUndrawn(id: Id, isAdding: boolean): void {
    const peer = this.FindItem(id);
    if (peer) this.ProcessSelectionEventHelper(peer, isAdding || this.isByTouch);
  }

  /** Returns an item, even if it's out of view. Components that draw all of their items don't override this. */
  protected FindItem(_id: Id): Peer | undefined {
    return undefined;
  }

  fireSelectionEvent(peer?: Peer): void {
    const handler = this.getSelectionHandler(peer);
    if (handler) this.FireEvent(EventFactory.newSelectionEvent(handler.getSelectedIds()));
  }

  get RolloverHandler(): CategoryRolloverHandler {
    this.#rolloverHandler ??= this.CreateCategoryRolloverHandler((event) => this.FireEvent(event, this.#component));
    return this.#rolloverHandler;
  }

  protected CreateCategoryRolloverHandler(callback: (event: HighlightEvent) => void): CategoryRolloverHandler {
    return new CategoryRolloverHandler(callback);
  }

  /** Components that dim other items on hover pass a "categoryHighlight" event to the `RolloverHandler`. */
  ProcessRolloverEvent(_event: BaseEvent, _peer: Peer, _isOver: boolean): void {}

  /** Call this before the drawing changes, because the highlighting doesn't apply to the new items. */
  endRollover(): void {
    const component = this.#component;
    if (!component) return;
    this.RolloverHandler.destroy();
    component.getOptions().highlightedCategories = [];
    this.FireEvent(EventFactory.newCategoryHighlightEvent([], false), component);
  }

  // Menu for touched items.

  /** Menu of the drawing, if it has one. */
  get CustomTooltipManager(): ItemMenu | undefined {
    return this.#selection.menu;
  }

  isInActionPopup(): boolean {
    return this.#selection.isMenuOpen;
  }

  addActionTooltipMenuItem(id: string, text: string, listener: ItemMenuEntry['listener']): void {
    this.CustomTooltipManager?.addMenuItem({ id, text, listener });
  }

  /** Adds a menu item with which touch users can clear a selection of several items. */
  addClearAllActionItem(): void {
    const id = EventManager.CLEAR_SELECTION_ACTION_TYPE;
    if (this.CustomTooltipManager?.getMenuItems().at(-1)?.id === id) return;
    this.addActionTooltipMenuItem(id, this.GetClearSelectionText(), ({ target }) => {
      const peer = this.GetLogicalObject(target);
      if (this.getSelectionHandler(peer)?.processClick(undefined, false)) this.fireSelectionEvent(peer);
    });
  }

  GetClearSelectionText(): string {
    return this.#component?.getOptions().translations?.labelClearSelection ?? '';
  }

  /** Opens the menu at a position on the page. Returns false if the menu is empty. */
  protected _processActionPopup(target: Displayable | undefined, at: Point): boolean {
    return this.#selection.openMenu(target, at);
  }

  UpdateActionPopupShownFeedback(_target: Displayable | undefined): void {}
  UpdateActionPopupHiddenFeedback(_target: Displayable | undefined): void {}
  UpdateActionTooltipLaunchedFeedback(_target: Displayable | undefined, _point: Point): void {}
  UpdateActionTooltipClosedFeedback(_target: Displayable | undefined): void {}

  // Touches that rest or move.

  getTouchManager(): TouchManager {
    return this.#hover.touches;
  }

  /** Components return their `touchResponse` option. */
  GetTouchResponse(): TouchResponse | undefined {
    return 'auto';
  }

  /** Whether items respond as soon as a finger touches them, so that the page can't be scrolled from there. */
  isTouchResponseTouchStart(): boolean {
    const response = this.GetTouchResponse();
    if (response === 'touchStart' || response === 'touchHold') return response === 'touchStart';
    return !isInScrollingPage(this.#context.getContainer().parentElement);
  }

  /**
   * Call this for a finger that can drag the content. If it rests beside the items, it has nothing to hover over, and
   * can still start a drag later.
   */
  protected LetDragAfterRest(event: ToolkitTouchEvent): void {
    const isOnItem = this.IsItem(this.GetLogicalObject(event.target));
    if (!isOnItem && !this.#component?.hasContextMenu?.()) event.blockTouchHold();
  }

  /** Whether the user can hover over this peer. Components can also have peers for their background. */
  protected IsItem(peer: Peer | undefined): boolean {
    return peer !== undefined;
  }

  // Override these to handle the component's own touch gestures.
  HandleImmediateTouchStartInternal(_event: ToolkitTouchEvent): void {}
  HandleImmediateTouchMoveInternal(_event: ToolkitTouchEvent): void {}
  HandleImmediateTouchEndInternal(_event: ToolkitTouchEvent): void {}

  HandleTouchHoverStartInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverMoveInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverEndInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverOverInternal(_event: ComponentTouchEvent): void {}
  HandleTouchHoverOutInternal(_event: ComponentTouchEvent): void {}

  // Keyboard.

  setKeyboardHandler(handler: KeyboardHandler | undefined): void {
    this.#focus.keyboardHandler = handler;
  }

  getKeyboardHandler(): KeyboardHandler | undefined {
    return this.#focus.keyboardHandler;
  }

  /** Returns the item that has the keyboard focus, or will have it when the component gets the focus. */
  getFocus(): Peer | undefined {
    return this.#focus.peer;
  }

  setFocus(peer: Peer | undefined): void {
    this.#focus.peer = peer;
  }

  /** Also removes the focus mark from the previous item. */
  setFocusObj(peer: Peer | undefined): void {
    this.#focus.moveTo(peer);
  }

  /** Call this when the component gains or loses the keyboard focus. */
  setFocused(isFocused: boolean): void {
    this.#focus.updateMark(isFocused);
  }

  hideKeyboardFocusEffect(): void {
    const peer = this.getFocus();
    if (peer?.isShowingKeyboardFocusEffect?.()) peer.hideKeyboardFocusEffect?.();
  }

  /**
   * Call this after a redraw. Marks the focused item if the user works with the keyboard, and reports it to screen
   * readers.
   */
  showFocus(isMarked: boolean): void {
    const peer = this.getFocus();
    if (!peer) return;
    if (isMarked) peer.showKeyboardFocusEffect?.();
    this.UpdateActiveElement(peer);
  }

  /** Marks the item with the keyboard focus, and shows its tooltip. */
  ShowFocusEffect(event: BaseEvent, peer: Peer): void {
    this.#focus.show(event, peer);
  }

  /** Lets a part of the component handle keys before or after the rest of it. */
  addComponentKeyboardHandlerAt(handler: ComponentKeyboardHandler, index: number): void {
    this.#focus.chain.addAt(handler, index);
  }

  removeComponentKeyboardHandler(handler: ComponentKeyboardHandler): void {
    this.#focus.chain.remove(handler);
  }

  setCurrentKeyboardHandler(handler: ComponentKeyboardHandler): void {
    this.#focus.chain.setCurrent(handler);
  }

  /** Handles a key that the manager of an outer component has forwarded. Returns whether the key was handled. */
  handleKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    return this.OnKeyDown(event);
  }

  /** Returns whether the key was handled. */
  protected OnKeyDown(event: ToolkitKeyboardEvent): boolean {
    return this.#focus.pressKey(event);
  }

  /** Components handle their own keys here, and pass the others to this method. Returns whether the key was handled. */
  ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    return this.#focus.processKey(event);
  }

  protected OnKeyUp(event: ToolkitKeyboardEvent): void {
    this.#focus.releaseKey(event);
  }

  protected OnFocus(event: BaseEvent): void {
    this.#focus.enter(event);
  }

  protected OnBlur(event: BaseEvent): void {
    this.#focus.leave(event);
  }

  // Drag and drop.

  /** Stores the pressed item, and whether the user is dragging it. */
  get DragSource(): DragSource | undefined {
    return this.#drags.source;
  }

  setDragSource(source: DragSource | undefined): void {
    this.#drags.source = source;
  }

  /** Ends a drag that the component handles itself. */
  endDrag(): unknown {
    return undefined;
  }

  protected isDndSupported(): boolean {
    return false;
  }

  /** Whether users can move or resize the component's own items with this kind of drag. */
  IsDragSupported(_kind: string): boolean {
    return false;
  }

  IsDragCandidate(_peer: Peer | undefined): boolean {
    return true;
  }

  /** Called when the user presses something that could be dragged. */
  SetDragCandidate(event: BaseEvent): void {
    this.#drags.press(event);
  }

  /**
   * Returns the name under which the `dnd` options contain the options for the dragged item. Undefined if the item
   * can't be dragged.
   */
  GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    return undefined;
  }

  /** Returns the data of the dragged items. With `_isCleaned`, the data can be converted to text. */
  GetDragDataContexts(_isCleaned?: boolean): unknown {
    return [];
  }

  GetDropOffset(_event: ToolkitDragEvent): Point | undefined {
    return undefined;
  }

  GetDropTargetType(_event: ToolkitDragEvent): string | undefined {
    return undefined;
  }

  GetDropEventPayload(_event: ToolkitDragEvent): unknown {
    return undefined;
  }

  protected ShowDropEffect(_event: ToolkitDragEvent): void {}

  protected ShowRejectedDropEffect(_event: ToolkitDragEvent): void {
    this.ClearDropEffect();
  }

  protected ClearDropEffect(): void {}

  protected OnDndDragStart(event: ToolkitDragEvent): void {
    this.#drags.start(event);
  }

  protected OnDndDrag(event: ToolkitDragEvent): void {
    this.#drags.move(event);
  }

  protected OnDndDragEnd(event: ToolkitDragEvent): void {
    this.#drags.end(event);
  }

  protected OnDndDragEnter(event: ToolkitDragEvent): void {
    this.#showDrop(event, this.#drags.accept(event, 'dragEnter'));
  }

  protected OnDndDragOver(event: ToolkitDragEvent): void {
    this.#showDrop(event, this.#drags.accept(event, 'dragOver'));
  }

  protected OnDndDragLeave(event: ToolkitDragEvent): void {
    this.#drags.accept(event, 'dragLeave');
    this.ClearDropEffect();
  }

  protected OnDndDrop(event: ToolkitDragEvent): void {
    this.#drags.accept(event, 'drop');
    this.ClearDropEffect();
  }

  #showDrop(event: ToolkitDragEvent, isAccepted: boolean): void {
    if (isAccepted) this.ShowDropEffect(event);
    else this.ShowRejectedDropEffect(event);
  }
}
