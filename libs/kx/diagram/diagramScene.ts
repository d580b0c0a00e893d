/*
 * Holds the current picture of a diagram and offers lookup, highlighting, selection and zooming on
 * it. The constructor wires up the event manager, keyboard handler and focus keeper, which call
 * back into this class. Events from the event manager arrive in processEvent, which updates the
 * options before passing them on. A subclass supplies each picture through setPicture; until then
 * lookups find nothing and highlighting has no effect.
 */
import { type PanZoomCanvas, PanZoomComponent, TouchedElements } from '../panzoom/index.ts';
import { Animator } from '../plx/anim/animator.ts';
import type { ComponentEvent, EventCallback, Id, Peer } from '../plx/component/contract.ts';
import type { Rectangle } from '../plx/geom/rectangle.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import type { Context } from '../plx/scene/context.ts';
import { DiagramDefaults } from './diagramDefaults.ts';
import { DiagramEventManager } from './diagramEventManager.ts';
import { DiagramKeyboardHandler } from './diagramKeyboardHandler.ts';
import type { DiagramOptions } from './diagramOptions.ts';
import { FocusKeeper } from './focusKeeper.ts';
import { findHighlighted, Highlighting } from './highlighting.ts';
import type { DiagramItem } from './items/diagramItem.ts';
import type { DiagramLink } from './items/diagramLink.ts';
import { DiagramNode } from './items/diagramNode.ts';
import type { DiagramPicture } from './items/picture.ts';
import type { DiagramView } from './items/view.ts';
import type { LayoutPoint } from './layout/layoutItem.ts';
import { DiagramLayouter } from './layouter.ts';
import { LinkFeedback } from './linkFeedback.ts';
import { getNextItem } from './navigation.ts';

/** A picture with its layout and highlighting. */
class Scene {
  /**
   * The layouter and the highlighting are bound to one picture, so the three are always replaced
   * together.
   */
  readonly layouter: DiagramLayouter;
  readonly highlighting: Highlighting;

  constructor(readonly picture: DiagramPicture) {
    this.layouter = new DiagramLayouter(picture);
    this.highlighting = new Highlighting(picture);
  }
}

/** Manages the visible nodes and links. `Diagram` draws them. */
export abstract class DiagramScene extends PanZoomComponent<DiagramOptions> implements DiagramView {
  /**
   * Receives a function because the canvas may not exist yet when this field is set; the targets
   * are looked up on each call.
   */
  readonly touchedElements = new TouchedElements(() => this.getTouchTargets());
  readonly focusKeeper: FocusKeeper;
  protected override readonly Defaults: DiagramDefaults;
  protected override EventManager: DiagramEventManager;
  /** Undefined until the first picture is drawn. */
  #scene: Scene | undefined;
  readonly #linkFeedback = new LinkFeedback(this);

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    context.getStage().getElem().setAttribute('text-rendering', 'geometricPrecision');
    this.Defaults = new DiagramDefaults(context);
    this.setId('diagram');
    // The order matters: the keyboard handler and the focus keeper both take the finished event
    // manager.
    this.EventManager = new DiagramEventManager(context, (event) => this.processEvent(event), this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new DiagramKeyboardHandler(this, this.EventManager));
    this.focusKeeper = new FocusKeeper(context, this.EventManager);
  }

  get picture(): DiagramPicture | undefined {
    return this.#scene?.picture;
  }

  protected get layouter(): DiagramLayouter | undefined {
    return this.#scene?.layouter;
  }

  protected setPicture(picture: DiagramPicture): DiagramLayouter {
    // Replacing the whole scene means that no layout or highlighting state of the previous picture
    // is carried over.
    this.#scene = new Scene(picture);
    return this.#scene.layouter;
  }

  override getEventManager(): DiagramEventManager {
    return this.EventManager;
  }

  getNodeById(id: Id): DiagramNode | undefined {
    return this.picture?.nodes.get(id);
  }

  getLinkById(id: Id): DiagramLink | undefined {
    return this.picture?.links.get(id);
  }

  GetAllNodes(): readonly Id[] {
    return [...(this.picture?.nodes.keys() ?? [])];
  }

  GetAllLinks(): readonly Id[] {
    return [...(this.picture?.links.keys() ?? [])];
  }

  GetAllRoots(): readonly Id[] {
    return this.getRootNodeObjects().map((node) => node.getId());
  }

  getRootNodeObjects(): readonly DiagramNode[] {
    return this.picture?.roots ?? [];
  }

  GetAllLinkObjects(): readonly DiagramLink[] {
    return [...(this.picture?.links.values() ?? [])];
  }

  /** Returns the offset from the layout's coordinates to those of the content. */
  getLayoutOffset(): LayoutPoint {
    // Before the first picture there is no layouter, and the offset is zero.
    return this.layouter?.offset ?? { x: 0, y: 0 };
  }

  GetViewBounds(): Rectangle | undefined {
    return this.layouter?.getViewBounds();
  }

  override SetOptions(options: DiagramOptions): void {
    super.SetOptions(options);
    // Read from `this.Options` rather than the argument, so the base class has to take over the
    // options first.
    this.setSelectionMode(this.Options.selectionMode);
  }

  override highlight(categories: readonly string[]): void {
    // Copied, so that later changes to the caller's array have no effect on the options.
    this.Options.highlightedCategories = [...categories];
    this.showHighlighted();
  }

  override select(selection: readonly Id[]): void {
    this.Options.selection = selection;
    this.showSelected();
  }

  toggle(id: Id): void {
    // Only announces the change; the container isn't opened or closed here. An unknown id counts
    // as closed and gives "beforeExpand".
    const type = this.getNodeById(id)?.isDisclosed() ? 'beforeCollapse' : 'beforeExpand';
    this.dispatchEvent(EventFactory.newBeforeExpandCollapseEvent(type, id));
  }

  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined {
    const next = this.picture && getNextItem(from, event, this.picture);
    // Only events with a key code scroll to the next item.
    if (next && 'keyCode' in event) this.ensureObjInViewport(event, next);
    return next;
  }

  toggleIfContainer(peer: Peer): void {
    if (peer instanceof DiagramNode) peer.HandleKeyboardEvent();
  }

  zoomToFit(): void {
    const bounds = this.GetViewBounds();
    if (bounds) this.#zoomTo(bounds);
  }

  zoomToItem(item: Peer | undefined): void {
    const pane = this.getPanZoomCanvas()?.getContentPane();
    // Measured in the content pane, since the box is handed to the canvas as the area to fit.
    // Without an item or a box nothing happens, for example when no item has the focus.
    const box = pane && item?.getKeyboardBoundingBox?.(pane);
    if (box) this.#zoomTo(box);
  }

  ShowLinkCreationFeedback(pointer: { readonly pageX: number; readonly pageY: number }): void {
    const node = this.EventManager.getDraggedNode();
    if (node) this.#linkFeedback.show(pointer, node, this.EventManager.dragPort);
  }

  hideLinkCreationFeedback(): void {
    this.#linkFeedback.hide();
  }

  processEvent(event: ComponentEvent): void {
    // A highlight is stored and shown through highlight(), while a selection is only stored. Both
    // happen before dispatchEvent, so listeners already find the new values in the options.
    if (event.type === 'categoryHighlight') this.highlight(event.categories);
    else if (event.type === 'selection') this.Options.selection = event.selection;
    this.dispatchEvent(event);
  }

  override destroy(): void {
    // The helpers are released before the base class destroys the component they work on.
    this.focusKeeper.destroy();
    this.touchedElements.destroy();
    super.destroy();
  }

  protected getTouchTargets(): readonly EventTarget[] {
    return this.getPanZoomCanvas()?.getCurrentTouchTargets() ?? [];
  }

  protected showHighlighted(): void {
    if (!this.picture) return;
    // An opacity of 0 is kept and makes the other items invisible; only a missing value becomes
    // 0.1.
    const alpha = this.Options.styleDefaults?._highlightAlpha ?? 0.1;
    this.#scene?.highlighting.show(findHighlighted(this.picture, this.Options), alpha);
  }

  protected showSelected(): void {
    // Ids in the selection can belong to nodes or to links, so both are offered to the handler.
    const items: readonly DiagramItem[] = [...(this.picture?.nodes.values() ?? []), ...this.GetAllLinkObjects()];
    this.getSelectionHandler()?.processInitialSelections(this.Options.selection, items);
  }

  #zoomTo(bounds: Rectangle): void {
    const canvas: PanZoomCanvas | undefined = this.getPanZoomCanvas();
    const isAnimated = this.Options.animationOnDataChange !== 'none';
    const animator = isAnimated ? new Animator(this.getCtx(), this.getAnimDur()) : undefined;
    // Without an animator the canvas gets undefined. With one, play() has to come after this call,
    // which hands the animator to the canvas.
    canvas?.zoomToFit(animator, bounds);
    animator?.play();
  }
}
