/*
 * Draws a diagram node in one of three ways: through the application's renderer, as a box around
 * child nodes, or as a background with an icon. `render` starts with `cleanUp`, draws the body,
 * adds label and button, and then shows hovering, selection and focus again. Sizes come from
 * what's drawn: `getContentBounds` measures the body and caches the result until the next
 * `cleanUp` or `drawContent`. The box of an open container depends on its children, so inner nodes
 * have to be drawn and placed before outer ones. The pane with the children outlives redrawing and
 * is dropped when the container is closed.
 */
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { IconButton } from '../../plx/controls/iconButton.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { Container } from '../../plx/scene/container.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { fadeIn } from '../animation/motion.ts';
import { animateNode } from '../animation/nodeAnimation.ts';
import { NodeSnapshot } from '../animation/snapshot.ts';
import type { DiagramNodeOptions } from '../diagramOptions.ts';
import type { ContainerPadding } from '../layout/layoutNode.ts';
import { createContainerButton } from './containerButton.ts';
import { measurePadding, readPadding } from './containerPadding.ts';
import { DiagramItem } from './diagramItem.ts';
import type { ContainerContent, DataContext, ItemRenderer, ItemRenderers, ItemState } from './itemState.ts';
import { ItemLabel } from './labels.ts';
import {
  addStateStrokes,
  createBackground,
  createBox,
  createDropEffect,
  createIcon,
  getIconPlace,
  type NodeMarker,
  toCssStyle,
} from './nodeShapes.ts';
import type { DiagramView } from './view.ts';

const RING_RADIUS = 12;

/** A node: an icon with a label, or a box around child nodes if it's an open container. */
export class DiagramNode extends DiagramItem<DiagramNodeOptions> {
  /** Container that contains the node. */
  parent: DiagramNode | undefined;
  /** Whether the node has children, or may have some that aren't loaded yet. */
  isContainer = false;
  /** Visible child nodes of an open container. */
  children: DiagramNode[] = [];
  readonly incomingLinkIds: Id[] = [];
  readonly outgoingLinkIds: Id[] = [];
  #isDisclosed = false;
  /**
   * Created on demand by `GetChildNodePane`. `cleanUp` keeps it, so redrawing a container doesn't
   * lose its child nodes.
   */
  #pane: Container | undefined;
  #padding: ContainerPadding | undefined;
  #background: Rect | undefined;
  #icon: NodeMarker | undefined;
  #box: Rect | undefined;
  #button: IconButton | undefined;
  /**
   * Refers to the background, icon, box or frame, whichever shows the state. It isn't a part of
   * its own, so `cleanUp` clears this reference but removes the shape through the other field.
   */
  #selectionShape: Shape | undefined;
  /** Shows the hover and selection effects of nodes without a suitable shape. */
  #frame: Shape | undefined;
  /**
   * State strokes are added once per selection shape, when it first shows a state. `cleanUp`
   * resets this together with the shape.
   */
  #hasStateStrokes = false;
  #focusRing: KeyboardFocusEffect | undefined;
  #dropEffect: Shape | undefined;
  /**
   * Cached size of the body, without label and button. Code that changes the drawn body has to
   * reset it.
   */
  #contentBounds: Rectangle | undefined;

  constructor(view: DiagramView, data: DiagramNodeOptions) {
    super(view, data, 'node');
  }

  setData(data: DiagramNodeOptions): void {
    this.data = data;
  }

  isDisclosed(): boolean {
    return this.#isDisclosed;
  }

  /**
   * Opening only sets the flag; the pane and the box follow when the node is rendered. Closing
   * discards the pane, the children and the padding, so a container that's opened again reads its
   * padding from the style instead of keeping what the layout had set. Neither direction redraws
   * the node.
   */
  setDisclosed(isDisclosed: boolean): void {
    this.#isDisclosed = isDisclosed;
    if (isDisclosed) return;
    this.#pane?.removeFromParent();
    this.#pane = undefined;
    this.#padding = undefined;
    this.children = [];
  }

  /** Returns the pane with the child nodes and the links between them. */
  GetChildNodePane(): Container {
    if (!this.#pane) {
      this.#pane = new Container(this.getCtx());
      this.addChild(this.#pane);
    }
    return this.#pane;
  }

  /**
   * Redraws the node. The child nodes of an open container must be placed first, since its size depends on their
   * positions.
   */
  render(): void {
    this.cleanUp();
    const renderer = this.getRenderers()?.renderer;
    if (renderer) {
      this.drawCustomContent(renderer);
      const zoom = this.view.getPanZoomCanvas()?.getZoom() ?? 1;
      // Measures after drawing, because the position of the pane depends on the application's
      // drawing. The result replaces a padding that the layout has set.
      if (this.#isDisclosed) this.#padding = measurePadding(this.getElem(), this.GetChildNodePane().getElem(), zoom);
    } else if (this.#isDisclosed) this.#renderContainer();
    else this.#renderPlain();
    this.label = this.#createLabel();
    if (this.isContainer && this.data.showDisclosure !== 'off') this.#renderButton();
    // For style sheets of the application.
    this.getElem().classList.toggle('kx-draggable', this.#isDraggable());
    // Screen readers ignore buttons inside an image.
    this.setAriaRole(this.#isDisclosed || this.hasControls() ? 'group' : 'img');
    this.updateAriaLabel();
    this.view.getEventManager()?.associate(this, this);
    // `cleanUp` has removed the frame, the state strokes and the focus ring, so an active state
    // has to be shown again on the new parts.
    const state = this.getState();
    if (state.hovered || state.selected || state.focused) this.showState(state);
  }

  getPendingContent(): Promise<unknown> | undefined {
    return this.content.getPendingContent();
  }

  /** Whether content has arrived since the node was drawn. */
  hasNewContent(): boolean {
    return this.content.hasUndrawnResult();
  }

  /** Lets the layout place the label of a container before its child nodes have positions. */
  measureLabel(): Rectangle | undefined {
    // A label made here is temporary: the next `render` clears it in `cleanUp` and creates a new
    // one.
    this.label ??= this.#createLabel();
    return this.getLabelBounds();
  }

  /** Lets the application redraw the node for another zoom. */
  rerenderOnZoom(oldZoom: number): void {
    const renderer = this.getRenderers()?.zoomRenderer;
    if (renderer) this.drawContent(renderer, this.getState(), { ...this.getState(), zoom: oldZoom });
  }

  getContentBounds(): Rectangle | undefined {
    this.#contentBounds ??= this.#calcContentDims();
    return this.#contentBounds;
  }

  getLayoutBounds(): Rectangle {
    return this.getContentBounds() ?? new Rectangle();
  }

  override getItemBounds(): Rectangle {
    const [box, label] = [this.getLayoutBounds(), this.label?.getBox()];
    return label ? box.getUnion(label) : box;
  }

  /** The initial padding comes from the style. The layout can change it. */
  getContainerPadding(): ContainerPadding {
    this.#padding ??= readPadding(this.#getContainerStyle());
    return this.#padding;
  }

  /**
   * Reads the old padding before storing the new one, which fills the cache from the style if
   * needed. An open container is redrawn only if a side has changed. `cleanUp` leaves `#padding`
   * alone, so the redrawn box uses the new values.
   */
  setContainerPadding(padding: ContainerPadding): void {
    const old = this.getContainerPadding();
    const isSame = (['top', 'right', 'bottom', 'left'] as const).every((side) => padding[side] === old[side]);
    this.#padding = padding;
    if (!isSame && this.#isDisclosed) this.render();
  }

  /** Returns the event manager of a visualization that the application has drawn in the node. */
  getInnerManager(): EventManager | undefined {
    return this.content.getComponent()?.getEventManager();
  }

  getIcon(): NodeMarker | undefined {
    return this.#icon;
  }

  getContainerBox(): Rect | undefined {
    return this.#box;
  }

  getDataContext(): DataContext {
    const { id, label, _itemData, _noTemplate } = this.data;
    const common = { id, type: 'node', label } as const;
    if (!this.view.getOptions().nodeData) return { ...common, data: _itemData };
    return { ...common, data: _noTemplate ? _itemData : this.data, itemData: _itemData };
  }

  override getDatatipColor(): string | undefined {
    return this.data.icon?.color;
  }

  override getState(): ItemState {
    return {
      ...super.getState(),
      zoom: this.view.getPanZoomCanvas()?.getZoom() ?? 1,
      expanded: this.#isDisclosed,
    };
  }

  /** In an open container, dims only the container's own parts, since its child nodes are dimmed individually. */
  protected override showDimmed(alpha: number): void {
    if (!this.#isDisclosed || this.content.isDrawn()) this.setAlpha(alpha);
    else for (const part of [this.#box, this.#button, this.label?.node]) part?.setAlpha(alpha);
  }

  /** Opens or closes a container with Ctrl+Shift+Space. */
  HandleKeyboardEvent(): void {
    if (this.isContainer) this.view.toggle(this.getId());
  }

  showDropEffect(className: string): void {
    this.clearDropEffect();
    // The marker is the outline of the node only if there is no background or container box around
    // it. The type check is repeated below because TypeScript doesn't narrow a mutable field
    // through this constant.
    const isMarker = this.#icon instanceof SimpleMarker && !this.#background && !this.#isDisclosed;
    this.#dropEffect = createDropEffect(this.getCtx(), className, this.getContentBounds(), {
      icon: isMarker && this.#icon instanceof SimpleMarker ? this.#icon : undefined,
      radius: (this.#box ?? this.#background)?.getRx(),
    });
    if (this.#dropEffect) this.addChild(this.#dropEffect);
  }

  clearDropEffect(): void {
    this.#dropEffect?.removeFromParent();
    this.#dropEffect = undefined;
  }

  /** Removes all drawn parts except for the child nodes. If there is a target, moves the parts there instead. */
  cleanUp(target?: Container): void {
    this.#focusRing?.hide();
    this.#focusRing = undefined;
    const parts = [this.#box, this.#background, this.#icon, this.label?.node, this.#button, this.#frame];
    for (const part of parts) {
      // Parts that move to a target aren't destroyed, but the node still drops its references to
      // them below, so the next `render` creates new parts.
      if (part && target) target.addChild(part);
      else if (part) {
        part.removeFromParent();
        part.destroy();
      }
    }
    if (this.content.isDrawn()) {
      this.view.getOptions()._cleanTemplate?.(this.getId());
      // The pane has to leave the drawing before the drawing is moved or cleared; otherwise the
      // child nodes would go with it.
      const pane = this.#pane;
      // The pane may be inside the application's drawing.
      if (pane) this.getContainerElem().append(pane.getOuterElem());
      if (target) target.getContainerElem().append(...this.content.getElements());
      this.content.clear();
    }
    this.#box = undefined;
    this.#background = undefined;
    this.#icon = undefined;
    this.#button = undefined;
    this.#selectionShape = undefined;
    this.#frame = undefined;
    this.#hasStateStrokes = false;
    this.#contentBounds = undefined;
    this.label = undefined;
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    if (old instanceof NodeSnapshot) animateNode(this, old, handler);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }

  protected override getRenderers(): ItemRenderers | undefined {
    return this.view.getOptions().nodeContent;
  }

  protected override getAriaStates(): readonly (string | undefined)[] {
    const { stateExpanded, stateCollapsed } = this.getStrings();
    const expansion = this.#isDisclosed ? stateExpanded : stateCollapsed;
    return [this.getSelectionText(), this.isContainer ? expansion : undefined];
  }

  protected override drawContent(renderer: ItemRenderer, state: ItemState, previousState: ItemState): void {
    // `#getContent` has to run before `#pane` is read in the next line, because it may create the
    // pane.
    const request = { content: this.#getContent(), dataContext: this.getDataContext(), state, previousState };
    this.content.draw(renderer, { type: 'node', ...request }, this.#pane?.getOuterElem());
    this.#contentBounds = undefined;
  }

  protected override showState({ hovered, selected, focused }: ItemState): void {
    // Asks for a shape only if there is a state to show, since `getSelectionShape` may create a
    // frame. Otherwise the existing shape, if there is one, is reset.
    const shape = hovered || selected ? this.getSelectionShape() : this.#selectionShape;
    if (shape && !this.#hasStateStrokes) {
      addStateStrokes(shape, this.data, this.#frame ? 'frame' : 'shape');
      this.#hasStateStrokes = true;
    }
    shape?.setSelected(selected);
    if (hovered) shape?.showHoverEffect();
    else shape?.hideHoverEffect();
    if (focused) this.#showRing();
    else {
      this.#focusRing?.hide();
      this.#focusRing = undefined;
    }
  }

  /**
   * Returns the shape that shows hovering and selection. Photos, and nodes that the application has drawn, get a frame
   * for this.
   */
  getSelectionShape(): Shape | undefined {
    if (this.#selectionShape) return this.#selectionShape;
    const bounds = this.getContentBounds();
    if (!bounds) return undefined;
    const frame = new Rect(this.getCtx(), bounds.x, bounds.y, bounds.w, bounds.h);
    frame.setInvisibleFill();
    frame.setStrokeAlignment('outer');
    if (this.content.isDrawn()) frame.setClassName('kx-diagram-frame');
    else frame.setCornerRadius(this.data.icon?.borderRadius, this.data.icon?.borderRadius);
    this.addChild(frame);
    // Inserts the frame beneath all other parts. `addChildAt` would fail if the child nodes are inside the
    // application's drawing.
    this.getContainerElem().prepend(frame.getOuterElem());
    this.#frame = frame;
    this.#selectionShape = frame;
    return frame;
  }

  #isDraggable(): boolean {
    return Object.keys(this.view.getOptions().dnd?.drag?.nodes ?? {}).length > 0;
  }

  #createLabel(): ItemLabel {
    return new ItemLabel(this, this.data.label, this.data.labelStyle);
  }

  #renderPlain(): void {
    const context = this.getCtx();
    const { icon } = this.data;
    if (!context.isCustomElement()) this.#background = createBackground(context, this.data);
    if (this.#background) this.addChild(this.#background);
    if (icon) {
      this.#icon = createIcon(context, icon);
      this.addChild(this.#icon);
      // On a background, the icon moves to its place there, which depends on the reading
      // direction. Without a background it isn't moved.
      if (this.#background) {
        const backgroundSize = { w: this.#background.getWidth(), h: this.#background.getHeight() };
        const { x, y } = getIconPlace(icon, backgroundSize, Agent.isRightToLeft(context));
        this.#icon.setTranslate(x, y);
      }
    }
    // An image without variants for hovering or selection can't show these states itself. If it
    // has no background either, `#selectionShape` stays empty, and `getSelectionShape` creates a
    // frame on first use.
    const isPhoto = icon?.source && !icon.sourceSelected && !icon.sourceHover;
    this.#selectionShape = this.#background ?? (isPhoto ? undefined : this.#icon);
  }

  #getContainerStyle(): CSSStyle {
    const style = toCssStyle(this.data._containerStyle);
    const readsNodeStyle = !this.getCtx().isCustomElement();
    // `containerSvgStyle` replaces `containerStyle` rather than adding to it. In a custom element
    // neither is read, and `_containerStyle` applies alone.
    return readsNodeStyle ? style.merge(toCssStyle(this.data.containerSvgStyle ?? this.data.containerStyle)) : style;
  }

  #renderContainer(): void {
    const { top, right, bottom, left } = this.getContainerPadding();
    const pane = this.GetChildNodePane();
    // Child positions are relative to the pane, so this shift makes room for the padding. Children
    // that reach to 200 by 100, with a padding of 10 on all four sides, give a pane at 10, 10 and
    // a box of 220 by 120.
    pane.setTranslate(left, top);
    const { w, h } = this.getChildBounds();
    const readsNodeStyle = !this.getCtx().isCustomElement();
    const className = readsNodeStyle ? (this.data.containerSvgClassName ?? this.data.containerClassName) : undefined;
    const size = { width: w + left + right, height: h + top + bottom };
    this.#box = createBox(this.getCtx(), this.#getContainerStyle(), size, className);
    // Goes to index 0 so that the box lies beneath the pane with the child nodes.
    this.addChildAt(this.#box, 0);
    this.#selectionShape = this.#box;
  }

  /** Returns the area from the corner of the pane to the far edges of the nodes in it. */
  getChildBounds(): Rectangle {
    let [w, h] = [0, 0];
    for (const child of this.children) {
      const box = child.getItemBounds();
      // Adds the child's position to the far edge of its bounds, including its label. A child at x
      // = 50 whose bounds run from -20 to 20 reaches to 50 - 20 + 40 = 70.
      w = Math.max(w, child.getTranslateX() + box.x + box.w);
      h = Math.max(h, child.getTranslateY() + box.y + box.h);
    }
    return new Rectangle(0, 0, w, h);
  }

  #renderButton(): void {
    const icon = this.view.getOptions()._resources?.[this.#isDisclosed ? 'collapse' : 'expand'];
    if (!icon) return;
    this.#button = createContainerButton(this.getCtx(), icon, this.getContentBounds(), () =>
      this.view.toggle(this.getId()),
    );
    if (this.#button) this.addChild(this.#button);
  }

  #getContent(): ContainerContent | undefined {
    if (!this.#isDisclosed) return undefined;
    const { w, h } = this.getChildBounds();
    // An area of 0 by 0 counts as no content, and then the pane isn't created just for this
    // request.
    return w > 0 || h > 0 ? { element: this.GetChildNodePane().getOuterElem(), w, h } : undefined;
  }

  /**
   * The first source that applies wins: the application's drawing, the container box, then
   * background and icon together. Label and button don't count. The result is undefined if there
   * is no body, as for a plain node without icon and background.
   */
  #calcContentDims(): Rectangle | undefined {
    if (this.content.isDrawn()) return this.content.getBox();
    if (this.#box) return this.#box.getDimensionsWithStroke();
    const backgroundBounds = this.#background?.getDimensionsWithStroke();
    const icon = this.#icon && this.ConvertCoordSpaceRectOf(this.#icon);
    return backgroundBounds && icon ? backgroundBounds.getUnion(icon) : (backgroundBounds ?? icon);
  }

  /** The bounds of a marker don't include its translation. */
  private ConvertCoordSpaceRectOf(icon: NodeMarker): Rectangle | undefined {
    // A marker that runs from -15 to 15 and is translated by 40 gets bounds from 25 to 55.
    const box = icon.GetElemDimensionsWithStroke();
    return box && new Rectangle(box.x + icon.getTranslateX(), box.y + icon.getTranslateY(), box.w, box.h);
  }

  #showRing(): void {
    // An existing ring is left as it is. `cleanUp` discards it, so a redrawn node gets a ring of
    // the new size.
    if (this.#focusRing) return;
    // The margin is 3 pixels on all four sides: a node of 60 by 40 gets a ring of 66 by 46 with a
    // corner radius of 12. For a node of 16 by 16, half the side is less than 12, so the radius is
    // 8.
    const { x, y, w, h } = this.getLayoutBounds();
    this.#focusRing = new KeyboardFocusEffect(this.getCtx(), this, new Rectangle(x - 3, y - 3, w + 6, h + 6), {
      isOnTop: true,
    });
    const ring = this.#focusRing.getEffect();
    // Approximately follows the shape of the node.
    const radius = Math.min(RING_RADIUS, w / 2, h / 2);
    if (ring instanceof Rect) ring.setCornerRadius(radius, radius);
    this.#focusRing.show();
  }
}
