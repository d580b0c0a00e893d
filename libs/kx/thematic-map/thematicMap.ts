/*
 * Turns thematic map options into a picture of areas, markers and links on a canvas that users can
 * pan and zoom. A full render notes the view the user has chosen, then parses the options into a
 * new picture, places it, restores selection and focus, and plays an animation if one is due. The
 * areas lie in the content pane and move with it, while the overlay has to be moved to match. Pan
 * and zoom events do that and record whether the user has moved the map, so that the next render
 * knows whether to keep the view.
 */
import { compareValues } from '../kernel/equality.ts';
import {
  type PanEvent,
  type PanZoomCanvas,
  PanZoomComponent,
  TouchedElements,
  type ZoomEvent,
} from '../panzoom/index.ts';
import { Animator, shouldSkipAnimation } from '../plx/anim/animator.ts';
import { BlackBoxAnimationHandler } from '../plx/anim/blackBoxAnimationHandler.ts';
import { DataAnimationHandler } from '../plx/anim/dataAnimationHandler.ts';
import { Playable } from '../plx/anim/playable.ts';
import type { EventCallback, Id, Peer } from '../plx/component/contract.ts';
import { Matrix } from '../plx/geom/matrix.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { CategoryRolloverHandler } from '../plx/input/pointer/categoryRolloverHandler.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { ThemeColors } from '../plx/style/themeColors.ts';
import type { ThematicMapDataLayer } from './dataLayer.ts';
import { DropFeedback } from './dropFeedback.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapView } from './items/view.ts';
import { ThematicMapDefaults } from './mapDefaults.ts';
import type { DataLayerOptions, ThematicMapOptions } from './mapOptions.ts';
import { ThematicMapJsonParser } from './mapParser.ts';
import type { MapPicture } from './mapPicture.ts';
import { getNextItem } from './navigation.ts';
import { ThematicMapAutomation } from './thematicMapAutomation.ts';
import { ThematicMapEventManager } from './thematicMapEventManager.ts';
import { ThematicMapKeyboardHandler } from './thematicMapKeyboardHandler.ts';
import { type ChosenView, DEFAULT_MAX_ZOOM_FACTOR, fitMap, limitPanning, readView, showView } from './viewport.ts';

/** Duration of a zoom to the data or the selection, in seconds. */
const ZOOM_DURATION = 0.3;

/** Returns the options that identify a map. If they are equal, two pictures show the same map. */
function getMapIdentity({ mapProvider, basemap, areaLayers: [first] = [] }: ThematicMapOptions): readonly unknown[] {
  const isolated = first?.areaDataLayer?.isolatedItem;
  // A provided geometry identifies the map by itself. Otherwise the basemap and the layer of the
  // first area layer do. The isolated item counts in both cases, so isolating another area makes
  // it a different map.
  return mapProvider?.geo?.type ? [mapProvider.geo, isolated] : [basemap, first?.layer, isolated];
}

/** Shows a map with data: colored areas, markers, and links between them. */
export class ThematicMap extends PanZoomComponent<ThematicMapOptions> implements MapView {
  readonly touchedElements = new TouchedElements(() => this.getPanZoomCanvas()?.getCurrentTouchTargets() ?? []);
  protected override readonly Defaults: ThematicMapDefaults;
  protected override EventManager: ThematicMapEventManager;
  readonly #themeColors = new ThemeColors(this.getCtx().getContainer());
  readonly #keyboard: ThematicMapKeyboardHandler;
  readonly #dropFeedback: DropFeedback;
  #parser: ThematicMapJsonParser | undefined;
  #mapIdentity: readonly unknown[] = [];
  /** Whether the latest options show the same map as the previous ones, maybe with other data. */
  #isSameMap = false;
  #bounds = new Rectangle();
  /** Zoom at which the whole map is visible. */
  #fittingZoom = 1;
  /** Size of the canvas when the map was fitted into it. */
  #fittedSize: ReturnType<PanZoomCanvas['getSize']> | undefined;
  #oldCanvas: PanZoomCanvas | undefined;
  /** View to restore after rendering. Undefined if the user hasn't moved the map. */
  #chosenView: ChosenView | undefined;
  /**
   * Updated while the user moves the map, unlike #chosenView, which is a snapshot taken before a
   * render.
   */
  #isViewChosen = false;
  /**
   * True while #positionMap() moves the map itself, so that the resulting events don't count as
   * moves by the user.
   */
  #isPositioning = false;
  #shouldZoomToData = false;
  #zoomAnimator: Animator | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new ThematicMapDefaults(context);
    this.setId('thematicmap');
    this.EventManager = new ThematicMapEventManager(context, (event) => this.dispatchEvent(event), this);
    this.EventManager.addListeners(this);
    this.#keyboard = new ThematicMapKeyboardHandler(this, this.EventManager);
    this.EventManager.setKeyboardHandler(this.#keyboard);
    this.#dropFeedback = new DropFeedback(this);
  }

  override getEventManager(): ThematicMapEventManager {
    return this.EventManager;
  }

  override getAutomation(): ThematicMapAutomation {
    return new ThematicMapAutomation(this);
  }

  /** Undefined if there is no map to draw. */
  getPicture(): MapPicture | undefined {
    return this.#parser?.picture;
  }

  resolveColor(color: string): string {
    return this.#themeColors.resolve(color);
  }

  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined {
    const picture = this.getPicture();
    const next = picture && getNextItem(from, event, picture, this.#keyboard.getLinkMarker());
    if (next && next !== from) this.ensureObjInViewport(event, next);
    return next;
  }

  override highlight(categories: readonly string[]): void {
    // Kept in the options because a later render or layer update applies it again to the new
    // items.
    this.Options.highlightedCategories = categories;
    const isAnyMatch = this.Options.highlightMatch === 'any';
    CategoryRolloverHandler.highlight(categories, this.getPicture()?.getItems() ?? [], isAnyMatch);
  }

  /** The keys are the ids of the data layers. */
  selectIn(selection: ReadonlyMap<string, readonly Id[]>): void {
    for (const layer of this.getPicture()?.dataLayers ?? []) layer.select(selection.get(layer.getId()));
  }

  /** Replaces the data of one layer. The rest of the map stays unchanged. */
  updateLayer(options: DataLayerOptions, isAreaData: boolean): void {
    const canvas = this.getPanZoomCanvas();
    if (!this.#parser || !canvas) return;
    // A running animation may still hold items of the layer, so it's stopped before the parser
    // replaces them.
    this.StopAnimation(true);
    const { old, next } = this.#parser.updateLayer(options, isAreaData);
    next.select(next.getOptions().selection);
    this.#showAt(canvas.getContentPaneMatrix());
    const isAnimated = next.getOptions().animationOnDataChange === 'auto' && !shouldSkipAnimation(this.getCtx());
    const animation = isAnimated ? this.#createDataAnimation(old?.getItems() ?? [], next.getItems()) : undefined;
    // An animation is given the old items to deal with. Without one, they have to be removed here.
    if (!animation) for (const item of old?.getItems() ?? []) item.remove();
    this.#moveFocus();
    this.FinishRender(animation, () => this.highlight(this.Options.highlightedCategories ?? []));
  }

  /** Zooms to the selected items in the data layer that was clicked last. */
  fitSelectedRegions(): void {
    // After a click outside all items there is no clicked layer, so the list is empty and the view
    // stays.
    const selected = this.EventManager.getClickedLayer()?.getSelectionHandler()?.getSelection() ?? [];
    const background = this.getPicture()?.panes.background;
    if (!background || selected.length === 0) return;
    const boxes = selected.map((item) => item.getKeyboardBoundingBox?.(background) ?? new Rectangle());
    this.#zoomTo(boxes.reduce((all, box) => all.getUnion(box)));
  }

  override destroy(): void {
    // The end callback goes first, so that stopping the zoom can't dispatch a ready event from a
    // map that is being destroyed.
    this.#zoomAnimator?.setOnEnd(undefined);
    this.#zoomAnimator?.stop();
    this.touchedElements.destroy();
    this.#dropFeedback.destroy();
    super.destroy();
    this.#disposeOldCanvas();
  }

  protected override PreRender(): void {
    this.StopAnimation(true);
    this.#zoomAnimator?.stop(true);
    this.getCtx().hideTooltips();
    const canvas = this.getPanZoomCanvas();
    // Must be read before the canvas is replaced or fitted again, while #fittingZoom still belongs
    // to it. A zoom of 2 with a fitting zoom of 0.5 is kept as factor 4. If the new size fits at
    // 0.8, showView() restores a zoom of 3.2.
    this.#chosenView = canvas && this.#isViewChosen ? readView(canvas, this.#fittingZoom) : undefined;
  }

  /** A data change must not interrupt a drag. */
  protected override KeepsCanvas(): boolean {
    return this.#isSameMap;
  }

  /** Keeps the old canvas until the end of the render, since an animation may lead from it to the new one. */
  protected override ReleaseCanvas(canvas: PanZoomCanvas): void {
    this.#disposeOldCanvas();
    this.#oldCanvas = canvas;
  }

  protected override Render(): void {
    const old = this.#parser;
    const mapIdentity = getMapIdentity(this.Options);
    // KeepsCanvas() returns this flag, so it's set before super.Render(). The first render has no
    // parser yet and counts as a new map.
    this.#isSameMap = !!old && compareValues(mapIdentity, this.#mapIdentity);
    super.Render();
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    const isResize = this.IsResize();
    // Marker sizes given as numbers depend on the size of the map, so such layers are drawn again
    // on a resize. Otherwise the existing picture is just fitted to the new size.
    if (isResize && !old?.picture.dataLayers.some(hasBubbles)) {
      this.#showMap(canvas);
      this.FinishRender(undefined, () => {});
      return;
    }
    if (!this.#isSameMap) this.#chosenView = undefined;
    this.#mapIdentity = mapIdentity;
    this.#themeColors.clear();
    this.#parser = this.#draw(canvas);
    if (!this.#parser) {
      this.FinishRender(undefined, () => this.#disposeOldCanvas());
      return;
    }
    this.#showMap(canvas);
    // A resize keeps the current selection instead of going back to the one in the options. If the
    // options select item a and the user has since selected b, then b stays selected. In other
    // renders this lookup is empty and the options win.
    const oldLayers = new Map(isResize ? old?.picture.dataLayers.map((layer) => [layer.getId(), layer]) : []);
    for (const layer of this.#parser.picture.dataLayers) {
      const selection = oldLayers.get(layer.getId())?.getSelectionHandler()?.getSelectedIds();
      layer.select(selection ?? layer.getOptions().selection);
    }
    this.#moveFocus();
    this.getCtx().setKeyboardFocusArray([this]);
    // An animation would end the press, because the map ignores the pointer while it plays.
    const animation = isResize || this.isPressed() ? undefined : this.#createAnimation(canvas, old?.picture);
    // If the map has changed, the old picture is removed with its canvas.
    if (this.#isSameMap) old?.picture.panes.remove(this.touchedElements);
    if (animation) this.EventManager.removeListeners(this);
    this.FinishRender(animation, () => {
      this.#disposeOldCanvas();
      if (animation) this.EventManager.addListeners(this);
      this.highlight(this.Options.highlightedCategories ?? []);
      // The zoom itself waits for RenderComplete(). It's left out after a resize, and when a view
      // chosen by the user has been restored.
      this.#shouldZoomToData = !isResize && this.Options.initialZooming === 'auto' && !this.#isViewChosen;
    });
  }

  protected override RenderComplete(): void {
    super.RenderComplete();
    if (!this.#shouldZoomToData) return;
    this.#shouldZoomToData = false;
    this.#zoomTo(this.#measureData() ?? this.#bounds);
  }

  protected override HandleZoomEvent({ subtype, newZoom, animator, panAndZoom }: ZoomEvent): void {
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    if (subtype === 'dragZoomBegin') this.#zoomAnimator?.stop();
    // The canvas still has its old zoom at this point, so the limits are computed for the new one.
    if (subtype === 'adjustPanConstraints') limitPanning(canvas, this.#bounds, newZoom);
    else if (subtype === 'zooming' || subtype === 'elasticAnimBegin') this.#animateOverlay(canvas, animator);
    else if (subtype === 'zoomed') {
      if (!panAndZoom) this.#markViewAsChosen();
      this.#finishMove(canvas);
    } else if (subtype === 'zoomAndCenter') this.fitSelectedRegions();
    else if (subtype === 'zoomToFitEnd') {
      // Fitting the map undoes the user's choice, so the next render shows the whole map again.
      // #positionMap() sets the flag itself.
      if (!this.#isPositioning) this.#isViewChosen = false;
      this.dispatchEvent(EventFactory.newThematicMapViewportChangeEvent());
    }
  }

  protected override HandlePanEvent({ subtype, newX, newY, animator }: PanEvent): void {
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    if (subtype === 'dragPanBegin') this.#zoomAnimator?.stop();
    if (subtype === 'elasticAnimBegin' || (subtype === 'panning' && animator)) this.#animateOverlay(canvas, animator);
    else if (subtype === 'panning' && newX !== undefined && newY !== undefined) {
      // A drag reports each step before the content moves. Only the last step is reported again afterwards.
      const matrix = canvas.getContentPaneMatrix();
      // The difference from the current offset is the shift: with tx at 10 and newX at 25, the
      // overlay moves by 15. The scale stays the same, so the markers needn't go through
      // #showAt().
      this.getPicture()?.panes.alignWithAreas(matrix.translate(newX - matrix.tx, newY - matrix.ty));
      this.#markViewAsChosen();
    } else if (subtype === 'panned') {
      this.#markViewAsChosen();
      this.#finishMove(canvas);
    }
  }

  #draw(canvas: PanZoomCanvas): ThematicMapJsonParser | undefined {
    const padding = 2 * canvas.getZoomToFitPadding();
    const size = { width: this.Width - padding, height: this.Height - padding };
    // Areas go into the content pane, which the canvas moves and scales. The overlay is put on the
    // canvas itself, so #showAt() has to place it.
    const stage = {
      view: this,
      defaults: this.Defaults,
      size,
      background: canvas.getContentPane(),
      overlay: canvas,
    };
    return ThematicMapJsonParser.parse(stage, this.Options);
  }

  /** Shows the whole map, or the view that the user has chosen. */
  #showMap(canvas: PanZoomCanvas): void {
    const picture = this.getPicture();
    if (!picture) return;
    // If the same map with a chosen view still has the size it was fitted to, the canvas already
    // shows the right place. Fitting it again would only disturb a drag in progress.
    const isInPlace = this.#isSameMap && this.#chosenView && compareValues(canvas.getSize(), this.#fittedSize);
    if (!isInPlace) this.#positionMap(canvas, picture);
    canvas.setPanningEnabled(this.Options.panning === 'auto');
    canvas.setZoomingEnabled(this.Options.zooming === 'auto');
    canvas.setAnimDur(this.getAnimDur());
    this.#showAt(canvas.getContentPaneMatrix());
  }

  #positionMap(canvas: PanZoomCanvas, picture: MapPicture): void {
    const [x, y] = [canvas.getPanX(), canvas.getPanY()];
    this.#isPositioning = true;
    try {
      this.#bounds = picture.panes.background.getDimensions();
      this.#fittingZoom = fitMap(canvas, this.#bounds);
      this.#fittedSize = canvas.getSize();
      if (this.#chosenView) showView(canvas, this.#chosenView, this.#fittingZoom);
    } finally {
      this.#isPositioning = false;
    }
    // Tells a drag in progress how far the map has jumped under the pointer. If the pan went from
    // 30 to 50, the drag is shifted by 20.
    canvas.getEventManager().shiftDrag(canvas.getPanX() - x, canvas.getPanY() - y);
    this.#isViewChosen = this.#chosenView !== undefined;
  }

  #showAt(matrix: Matrix): void {
    const isFixed = this.Options.markerZoomBehavior !== 'zoom';
    // Markers that zoom with the map have scale 1 when the whole map is shown. With a fitting zoom
    // of 0.5 and a current zoom of 1.5, they are drawn at scale 3.
    this.getPicture()?.showAt(matrix, isFixed ? 1 : matrix.a / this.#fittingZoom);
  }

  /** Animates the markers, labels and links together with the areas. */
  #animateOverlay(canvas: PanZoomCanvas, animator: Animator | undefined): void {
    // Passing the animator yields the matrix at the end of the animation, not the current one.
    // Without an animator nothing is added, and #finishMove() places the overlay later.
    const destination = canvas.getContentPaneMatrix(animator);
    animator?.addProp(Animator.TYPE_MATRIX, this, this.#getMatrix, this.#setMatrix, destination);
  }

  readonly #getMatrix = (): Matrix => this.getPanZoomCanvas()?.getContentPaneMatrix() ?? new Matrix();
  readonly #setMatrix = (matrix: Matrix): void => this.#showAt(matrix);

  /** Called when the map has stopped moving. */
  #finishMove(canvas: PanZoomCanvas): void {
    const matrix = canvas.getContentPaneMatrix();
    this.#showAt(matrix);
    if (!this.#isPositioning) {
      this.dispatchEvent(EventFactory.newThematicMapViewportChangeEvent(matrix.tx, matrix.ty, matrix.a));
    }
  }

  #markViewAsChosen(): void {
    if (!this.#isPositioning) this.#isViewChosen = true;
  }

  /** Returns the bounds of the data, in the units of the map. */
  #measureData(): Rectangle | undefined {
    const panes = this.getPicture()?.panes;
    if (!panes) return undefined;
    const areas = panes.dataAreas.getDimensions();
    const { x, y, w, h } = panes.markers.getDimensions();
    // Markers lie on the canvas and not in the zoomed content pane, so their box is divided by the
    // zoom. At a zoom of 4, an x of 200 becomes 50 in map units.
    const zoom = this.getPanZoomCanvas()?.getZoom() ?? 1;
    const markers = new Rectangle(x / zoom, y / zoom, w / zoom, h / zoom);
    const boxes = [areas, markers].filter((box) => box.w > 0 && box.h > 0);
    return boxes.length > 0 ? boxes.reduce((all, box) => all.getUnion(box)) : undefined;
  }

  /** Zooms to a part of the map. If users can't zoom themselves, exceeds the maximum zoom to show enough detail. */
  #zoomTo(bounds: Rectangle): void {
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    const animator = new Animator(this.getCtx(), ZOOM_DURATION);
    const maxZoom = canvas.getMaxZoom();
    // A fitting zoom of 0.5 gives a maximum of 3, which is raised here to 18. The old maximum
    // returns right after zoomToFit(), before the animation starts to play.
    if (!canvas.isZoomingEnabled() && maxZoom) canvas.setMaxZoom(maxZoom * DEFAULT_MAX_ZOOM_FACTOR);
    canvas.zoomToFit(animator, bounds);
    canvas.setMaxZoom(maxZoom);
    this.dispatchEvent({ type: 'notready' });
    Playable.appendOnEnd(animator, () => {
      this.#zoomAnimator = undefined;
      this.dispatchEvent(EventFactory.newReadyEvent());
    });
    this.#zoomAnimator = animator;
    animator.play();
  }

  /** Keeps the keyboard focus on the same item, if it still exists. */
  #moveFocus(): void {
    const picture = this.getPicture();
    if (!picture) return;
    const [manager, oldFocus] = [this.EventManager, this.EventManager.getFocus()];
    const itemsByKind = [picture.getNavigableAreas(), picture.getNavigableMarkers(), picture.getNavigableLinks()];
    // Items of different kinds may share an id, so the class must match as well.
    const sameItem =
      oldFocus &&
      picture.getItems().find((item) => item.constructor === oldFocus.constructor && isSame(item, oldFocus));
    // If the old item is gone, the focus goes to the first kind that has items: areas, then
    // markers, then links.
    const firstItems = itemsByKind.find((items) => items.length > 0);
    const hasFocusRing = oldFocus?.isShowingKeyboardFocusEffect?.() === true;
    manager.setFocus(sameItem ?? manager.getKeyboardHandler()?.getDefaultNavigable<MapItem>(firstItems));
    // The focus is shown only if the document's active element is inside the container, so a
    // render doesn't draw it while the user works elsewhere.
    if (this.getCtx().getContainer().contains(document.activeElement)) manager.showFocus(hasFocusRing);
  }

  /**
   * Picks one of three cases: the first display, new data on the same map, or a change to another
   * map. Returns undefined if the option for that case isn't 'auto'.
   */
  #createAnimation(canvas: PanZoomCanvas, old: MapPicture | undefined): Playable | undefined {
    const { animationOnDisplay, animationOnMapChange } = this.Options;
    const [context, duration] = [this.getCtx(), this.getAnimDur()];
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    const { ALPHA_FADE, getInAnimation, getCombinedAnimation } = BlackBoxAnimationHandler;
    if (!old) {
      return animationOnDisplay === 'auto' ? getInAnimation(context, ALPHA_FADE, canvas, bounds, duration) : undefined;
    }
    if (this.#isSameMap) {
      // One layer that asks for animation is enough to animate the items of all layers.
      const isAnimated = (each: MapPicture | undefined) =>
        each?.dataLayers.some((layer) => layer.getOptions().animationOnDataChange === 'auto');
      const picture = this.getPicture();
      return picture && isAnimated(picture) ? this.#createDataAnimation(old.getItems(), picture.getItems()) : undefined;
    }
    if (animationOnMapChange !== 'auto' || !this.#oldCanvas) return undefined;
    // The old canvas has to be in the scene to fade out. The callback at the end of the render
    // disposes of it.
    this.addChild(this.#oldCanvas);
    return getCombinedAnimation(context, ALPHA_FADE, this.#oldCanvas, canvas, bounds, duration);
  }

  #createDataAnimation(old: readonly MapItem[], next: readonly MapItem[]): Playable | undefined {
    const panes = this.getPicture()?.panes;
    if (!panes) return undefined;
    const removedItems = new Container(this.getCtx());
    panes.labels.addChild(removedItems);
    const handler = new DataAnimationHandler(this.getCtx(), removedItems, this.getAnimDur());
    handler.constructAnimation(old, next);
    const animation = handler.getAnimation(true);
    Playable.appendOnEnd(animation, () => {
      // The browser keeps sending touch events to the element where a touch began, so the
      // container stays until that touch is released.
      this.touchedElements.removeWhenReleased(removedItems.getElem(), () => {
        removedItems.removeFromParent();
        removedItems.destroy();
      });
    });
    return animation;
  }

  #disposeOldCanvas(): void {
    this.#oldCanvas?.removeFromParent();
    this.#oldCanvas?.destroy();
    this.#oldCanvas = undefined;
  }
}

/** Whether the layer has markers whose sizes depend on the size of the map. */
const hasBubbles = (layer: ThematicMapDataLayer) =>
  layer.getOptions().markers?.some(({ value }) => typeof value === 'number') ?? false;

/**
 * Peers without an id are never the same. Otherwise two missing ids would count as a match.
 */
const isSame = (one: Peer, other: Peer) => {
  const id = one.getId?.();
  return id !== undefined && compareValues(id, other.getId?.());
};
