import { isPromise } from '../kernel/isPromise.ts';
import { Translations } from '../kernel/l10n/translations.ts';
import { LatestRequest } from '../kernel/latestRequest.ts';
import { Logger } from '../kernel/logger.ts';
import type { PanEvent, PanZoomCanvas, ZoomEvent } from '../panzoom/index.ts';
import { BlackBoxAnimationHandler } from '../plx/anim/blackBoxAnimationHandler.ts';
import type { Playable } from '../plx/anim/playable.ts';
import type { Id } from '../plx/component/contract.ts';
import { renderEmptyText } from '../plx/component/emptyText.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import type { TextNode } from '../plx/text/textNode.ts';
import { createChangeAnimation } from './animation/changeAnimation.ts';
import { DiagramAnimationState } from './animation/snapshot.ts';
import { getContent, isContainer } from './content.ts';
import { applyDataChange, type Change, type ChangeType, updateLayoutContext } from './dataChanges.ts';
import { DiagramScene } from './diagramScene.ts';
import { Expansion, toKeySet } from './expansion.ts';
import { DiagramPicture } from './items/picture.ts';
import type { DiagramLayoutContext } from './layout/layoutContext.ts';
import type { DiagramContent } from './loading.ts';
import { DiagramOverview } from './overview/diagramOverview.ts';
import { SourceFollower } from './sourceFollower.ts';
import { ViewKeeper } from './viewKeeper.ts';
import { allowInput, forbidInput } from './viewport.ts';

/**
 * Shows nodes, links between them, and containers that open and close. A function of the application positions all of
 * them. Until the layout is ready, the previous picture stays visible.
 */
export class Diagram extends DiagramScene {
  readonly #expansion = new Expansion();
  readonly #view = new ViewKeeper();
  /** The visible picture. Differs from `picture` while a new picture waits for its layout. */
  #shownPicture: DiagramPicture | undefined;
  #oldContext: DiagramLayoutContext | undefined;
  /** Detects outdated results of renders, data changes and resizes. */
  readonly #latest = new LatestRequest();
  #isRendered = false;
  #isDestroyed = false;
  #emptyText: TextNode | undefined;
  #overview: DiagramOverview | undefined;
  #hasLoadingFailed = false;
  #isLayoutRunning = false;
  #isChangingData = false;
  #isPanZoomReset = false;
  /** Zoom at which the nodes of a new picture were drawn. */
  #drawnZoom = 1;
  /** State before a change that will be animated. */
  #snapshot: DiagramAnimationState | undefined;
  readonly #source = new SourceFollower((type, event) => this.handleDataSourceChangeEvent(type, event));

  /** Whether the user has panned or zoomed since the whole content was shown. */
  isViewChangedByUser(): boolean {
    return this.#view.isChangedByUser;
  }

  /** False during data changes, even if the last render was a resize. */
  override IsResize(): boolean {
    return super.IsResize() && !this.#isChangingData;
  }

  /** Call this in response to "beforePanZoomReset", to show the next picture with the initial pan and zoom. */
  resetPanZoom(): void {
    this.#isPanZoomReset = true;
  }

  /** Opens a container, and loads its nodes if necessary. */
  expand(id: Id): void {
    const drawnNode = this.getNodeById(id);
    // A container whose nodes failed to load is in `expanded` but still closed. Opening it again retries.
    const isStillClosed = drawnNode?.isContainer && !drawnNode.isDisclosed();
    const expanded =
      this.#expansion.open(id, this.Options.expanded) ?? (isStillClosed ? toKeySet(this.Options.expanded) : undefined);
    if (!expanded) return;
    this.Options.expanded = expanded;
    const { nodeData, _fetchDataHandler: fetch } = this.Options;
    const data = drawnNode?.getData();
    if (!nodeData || !fetch || !data || data.nodes) {
      this.#renderExpansion('expand', id);
      return;
    }
    this.dispatchEvent({ type: 'notready' });
    const load = async () => {
      try {
        await fetch(nodeData, expanded, { ...data }, id);
      } catch (error) {
        Logger.error('Diagram: Failed to load the nodes of a container:', id, error);
      }
      if (!this.#isDestroyed) this.#renderExpansion('expand', id);
    };
    void load();
  }

  collapse(id: Id): void {
    const expanded = this.#expansion.close(id, this.Options.expanded);
    if (!expanded) return;
    this.Options.expanded = expanded;
    this.#renderExpansion('collapse', id);
  }

  /** Shows a change in the data source without redrawing unchanged items. */
  handleDataSourceChangeEvent(type: ChangeType, event: Change): void {
    const canvas = this.getPanZoomCanvas();
    const { picture, layouter } = this;
    if (!canvas || !picture || !layouter) return;
    // An empty diagram hasn't prepared a layout yet.
    if (!layouter.context) layouter.prepare();
    this.dispatchEvent({ type: 'notready' });
    this.#takeSnapshot();
    // While a layout is running, the view to restore is already stored.
    if (this.#isRendered) this.#view.storeView(canvas);
    applyDataChange(type, event, picture, this.Options);
    updateLayoutContext(type, event, picture, layouter);
    this.#isChangingData = true;
    try {
      this.#layOut();
    } finally {
      this.#isChangingData = false;
    }
  }

  override destroy(): void {
    this.#isDestroyed = true;
    this.#latest.invalidate();
    this.#source.follow(undefined);
    this.#removeOverview();
    super.destroy();
  }

  protected override PreRender(): void {
    const canvas = this.getPanZoomCanvas();
    if (canvas && this.#isRendered) this.#view.storeView(canvas);
    if (this.IsResize()) return;
    this.#takeSnapshot();
    this.#source.follow(undefined);
    this.hideLinkCreationFeedback();
    this.focusKeeper.remember();
    this.#oldContext = this.layouter?.context ?? this.#oldContext;
  }

  /** The previous picture stays visible, and can be moved, until the new one has its layout. */
  protected override KeepsCanvas(): boolean {
    return true;
  }

  protected override Render(): void {
    super.Render();
    const canvas = this.getPanZoomCanvas();
    if (!canvas) return;
    if (this.IsResize()) {
      // Data that is still loading will be laid out for the new size anyway.
      if (this.#isRendered || this.#isLayoutRunning) this.#layOut();
      return;
    }
    this.#isRendered = false;
    this.#isLayoutRunning = false;
    canvas.setAnimDur(this.getAnimDur());
    if (!this.#shownPicture) forbidInput(canvas);
    const isLatest = this.#latest.start();
    const content = getContent(this.Options, (id) => this.#expansion.isOpen(id, this.Options.expanded));
    if (!(content instanceof Promise)) {
      this.#draw(content);
      return;
    }
    const changes = this.#source.collect(this.Options.data);
    const draw = async () => {
      const loaded = await content;
      if (!isLatest()) return;
      this.#draw(loaded);
      for (const [type, event] of changes) {
        if (!loaded.answers?.has(event.data)) this.handleDataSourceChangeEvent(type, event);
      }
    };
    draw().catch((error: unknown) => this.#fail(error));
  }

  protected override HandlePanEvent({ subtype }: PanEvent): void {
    if (subtype === 'dragPanBegin') this.#endAnimation();
    // The content moves only after this event.
    if (subtype === 'panning') queueMicrotask(() => this.#overview?.updateViewport());
    if (subtype === 'panned') this.#overview?.updateViewport();
    if ((subtype === 'panning' || subtype === 'panned') && !this.#view.isMovingContent) this.#view.markMoved();
  }

  protected override HandleZoomEvent({ subtype, newZoom, oldZoom, panAndZoom }: ZoomEvent): void {
    const canvas = this.getPanZoomCanvas();
    if (!canvas || this.#view.isMovingContent) return;
    if (subtype === 'dragZoomBegin') this.#endAnimation();
    this.#overview?.updateViewport();
    if (subtype === 'adjustPanConstraints') this.#view.limit(canvas, this.Options, { zoom: newZoom });
    if (subtype === 'zoomed' && !panAndZoom) this.#view.markMoved();
    if (subtype === 'zoomToFitEnd') this.#view.markFitted();
    const isEnd = subtype === 'zoomed' || subtype === 'zoomEnd' || subtype === 'zoomToFitEnd';
    if (isEnd && oldZoom !== undefined && newZoom !== oldZoom) this.#rerenderForZoom(this.#shownPicture, oldZoom);
  }

  #rerenderForZoom(picture: DiagramPicture | undefined, oldZoom: number): void {
    if (!this.Options.nodeContent?.zoomRenderer) return;
    for (const node of picture?.nodes.values() ?? []) node.rerenderOnZoom(oldZoom);
  }

  #renderExpansion(type: 'expand' | 'collapse', id: Id): void {
    this.dispatchEvent({ type: 'notready' });
    this.#attempt(() => this.render(this.Options));
    this.dispatchEvent(EventFactory.newExpandCollapseEvent(type, id, undefined, undefined, this.Options.expanded));
  }

  #draw(content: DiagramContent): void {
    const pane = this.getPanZoomCanvas()?.getContentPane();
    if (!pane) return;
    // Removes a picture that was replaced before its layout was ready.
    if (this.picture !== this.#shownPicture) this.#dispose(this.picture);
    const picture = new DiagramPicture(this, {
      isOpen: (id) => this.#expansion.isOpen(id, this.Options.expanded),
      isContainer: (node) => isContainer(node, this.Options),
    });
    this.setPicture(picture);
    this.#hasLoadingFailed = content.hasFailed ?? false;
    this.#source.follow(this.Options.data);
    picture.addNodes(content.nodes);
    picture.addLinks(content.links);
    pane.addChildAt(picture.root, 0);
    this.#layOut();
  }

  /** Asks the application for the positions of all items, and shows them when they are available. */
  #layOut(): void {
    const { layouter, picture } = this;
    const canvas = this.getPanZoomCanvas();
    const isLatest = this.#latest.start();
    if (!layouter || !picture || !canvas) return;
    if (picture.nodes.size === 0) {
      this.#finish();
      return;
    }
    this.#drawnZoom = canvas.getZoom();
    const context = layouter.prepare(this.#oldContext);
    this.#oldContext = undefined;
    const pendingContent = picture.getPendingContent();
    if (!pendingContent) {
      this.#runLayout(context, isLatest);
      return;
    }
    this.#beginWaiting();
    const runLayout = () => {
      if (!isLatest()) return;
      layouter.drawNodes();
      this.#runLayout(context, isLatest);
    };
    void pendingContent.then(() => this.#attempt(runLayout));
  }

  #runLayout(context: DiagramLayoutContext, isLatest: () => boolean): void {
    context.setComponentSize({ x: 0, y: 0, w: this.Width, h: this.Height });
    // If a layout is still running, the new layout must get the same data change.
    if (this.IsResize() && !this.#isLayoutRunning) context.setEventData(undefined);
    this.#preparePanZoomState(context);
    const result = this.#callLayout(context);
    if (!isPromise(result)) {
      this.#finish();
      return;
    }
    this.#beginWaiting();
    const finish = () => {
      if (isLatest()) this.#attempt(() => this.#finish());
    };
    result.then(finish, (error: unknown) => {
      Logger.error('Diagram: Failed to run the layout:', error);
      finish();
    });
  }

  /** Keeps the previous picture visible until the layout is ready. */
  #beginWaiting(): void {
    this.#isLayoutRunning = true;
    if (!this.#isRendered) this.picture?.root.setVisible(false);
  }

  /** If the layout fails, all items stay where they are, and the diagram stays usable. */
  #callLayout(context: DiagramLayoutContext): unknown {
    const { layout } = this.Options;
    if (typeof layout !== 'function') {
      Logger.error('Diagram: Layout function is not defined');
      return undefined;
    }
    try {
      return layout(context);
    } catch (error) {
      Logger.error('Diagram: Failed to run the layout:', error);
      return undefined;
    }
  }

  /** Lets the element request the initial view instead of the current one. */
  #preparePanZoomState(context: DiagramLayoutContext): void {
    const { storedView } = this.#view;
    this.#isPanZoomReset = false;
    if (storedView) this.dispatchEvent(EventFactory.newBeforePanZoomResetEvent());
    const isReset = this.#isPanZoomReset;
    context.setCurrentPanZoomState(isReset && this.IsResize() ? undefined : storedView);
    context.setPanZoomState((isReset ? undefined : storedView) ?? this.Options.panZoomState);
  }

  /** Replaces the previous picture with the new one. */
  #finish(): void {
    const canvas = this.getPanZoomCanvas();
    const { picture, layouter } = this;
    if (!canvas || !picture || !layouter) return;
    const isNew = picture !== this.#shownPicture;
    const isFirst = isNew && !this.#view.storedView;
    this.#isLayoutRunning = false;
    if (picture.nodes.size > 0) {
      picture.root.setVisible(true);
      layouter.apply();
      this.showHighlighted();
      this.showSelected();
      this.focusKeeper.restore(picture);
      this.#showViewport(canvas);
    }
    allowInput(canvas, this.Options);
    // Replaces the entries of visualizations inside nodes, which register for the keyboard when they are drawn.
    this.getCtx().setKeyboardFocusArray([this]);
    this.#showOverview(canvas, isNew);
    this.StopAnimation(true);
    this.#refreshEmptyText(picture.nodes.size === 0);
    this.#isRendered = true;
    this.#view.finishLayout(picture.nodes.size === 0);
    const animation = this.#createAnimation(canvas, isFirst);
    this.#snapshot = undefined;
    this.#replaceShownPicture();
    if (animation) this.EventManager.removeListeners(this);
    this.FinishRender(animation, () => {
      if (animation) this.EventManager.addListeners(this);
      picture.destroyRemovedItems();
    });
  }

  /** Ends a running animation first, so that the snapshot contains the final positions. */
  #takeSnapshot(): void {
    this.StopAnimation(true);
    const pane = this.getPanZoomCanvas()?.getContentPane();
    const isAnimated = this.#isRendered && !this.isPressed() && this.Options.animationOnDataChange !== 'none';
    if (isAnimated && this.picture && pane)
      this.#snapshot = new DiagramAnimationState(this.picture, pane, this.#overview);
  }

  #createAnimation(canvas: PanZoomCanvas, isFirst: boolean): Playable | undefined {
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const context = this.getCtx();
    if (isFirst && !this.#snapshot && animationOnDisplay !== 'none') {
      const bounds = new Rectangle(0, 0, this.Width, this.Height);
      const { ALPHA_FADE, getInAnimation } = BlackBoxAnimationHandler;
      return getInAnimation(context, ALPHA_FADE, this, bounds, this.getAnimDur());
    }
    // The content must not move by itself while the user drags it.
    const isDragging = canvas.getEventManager().isDragging();
    if (!this.#snapshot || !this.picture || isDragging || animationOnDataChange === 'none') return undefined;
    const content = canvas.getContentPane();
    const changed = {
      diagram: this,
      content,
      picture: this.picture,
      overview: this.#overview,
      duration: this.getAnimDur(),
    };
    return createChangeAnimation(this.#snapshot, changed);
  }

  /** Ends the animation when the user interrupts it by dragging or zooming. */
  #endAnimation(): void {
    if (!this.Animation) return;
    this.StopAnimation(true);
    this.RenderComplete();
  }

  #showViewport(canvas: PanZoomCanvas): void {
    const bounds = this.GetViewBounds();
    const state = this.layouter?.context?.getPanZoomState() ?? { zoom: 0 };
    if (!bounds) return;
    if (this.#snapshot) this.#snapshot.matrix = canvas.getContentPaneMatrix();
    this.#view.show(canvas, state, { bounds, offset: this.getLayoutOffset() }, this.Options);
    if (canvas.getZoom() !== this.#drawnZoom) this.#rerenderForZoom(this.picture, this.#drawnZoom);
  }

  #showOverview(canvas: PanZoomCanvas, isNew: boolean): void {
    const isEnabled = this.Options.overview?.rendered === 'on' && this.GetAllRoots().length > 0;
    if (isNew || !isEnabled) this.#removeOverview();
    if (!isEnabled) return;
    this.#overview ??= new DiagramOverview(canvas, this.Options);
    this.addChild(this.#overview);
    this.#overview.update(this.getRootNodeObjects(), this.GetViewBounds());
  }

  #removeOverview(): void {
    this.#overview?.removeFromParent();
    this.#overview?.destroy();
    this.#overview = undefined;
  }

  #refreshEmptyText(isEmpty: boolean): void {
    this.#emptyText?.removeFromParent();
    this.#emptyText?.destroy();
    const { emptyText, translations, _statusMessageStyle: style } = this.Options;
    const emptyReason = this.#hasLoadingFailed
      ? Translations.getTranslatedString('kx-plxBaseComponent.msgFetchFailed')
      : emptyText || translations?.labelNoData;
    const text = isEmpty ? emptyReason : undefined;
    const area = new Rectangle(0, 0, this.Width, this.Height);
    this.#emptyText = text ? renderEmptyText(this, text, area, this.EventManager, style) : undefined;
  }

  #replaceShownPicture(): void {
    const old = this.#shownPicture;
    this.#shownPicture = this.picture;
    if (old !== this.#shownPicture) this.#dispose(old);
  }

  /** Keeps the picture in the document while a finger touches it, so that the gesture continues. */
  #dispose(picture: DiagramPicture | undefined): void {
    if (picture) this.touchedElements.removeWhenReleased(picture.root.getElem(), () => picture.destroy());
  }

  /** Runs a step that no caller waits for. If a renderer of the application throws, the diagram must not stay busy. */
  #attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.#fail(error);
    }
  }

  #fail(error: unknown): void {
    Logger.error('Diagram: Failed to draw:', error);
    this.picture?.root.setVisible(true);
    this.#replaceShownPicture();
    this.#isLayoutRunning = false;
    this.#isRendered = true;
    this.RenderComplete();
  }
}
