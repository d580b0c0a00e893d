/*
 * Draws one node of the sunburst as a sector with its label and button, and handles its selection,
 * focus, keyboard navigation and animation. The layout or an animation step stores the sector, and
 * the path, the label and the position of the button are derived from it, so they have to be
 * refreshed whenever it changes. Rendering goes from a node to its children, and a node without a
 * layout ends that branch. The node's parts are in the layer it was rendered into, or in the
 * view's layer for selected nodes while it is selected.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { CustomContent } from '../../plx/component/customContent.ts';
import { IconButton } from '../../plx/controls/iconButton.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { Path } from '../../plx/shapes/path.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { OutputText } from '../../plx/text/outputText.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TreeViewEventManager } from '../hierarchyEventManager.ts';
import { isKeyboardEvent, TreeNode, TreeNodePeer, toStyle, type ViewOfNode } from '../treeNode.ts';
import { calcPointOnArc, createPathCmd, normalizedRadToDeg, type Sector } from './sector.ts';
import { createHorizontal, createRotated } from './sectorLabels.ts';
import type { RadialNode } from './sunburstLayout.ts';
import type { SunburstNodeOptions, SunburstOptions } from './sunburstOptions.ts';

const { UP_ARROW, DOWN_ARROW, LEFT_ARROW, RIGHT_ARROW, SPACE } = ToolkitKeyboardEvent;

const ICON_SIZE = 16;
/**
 * Length of the outer arc in pixels, below which a sector may be skipped if there are many nodes.
 */
const MIN_ARC = 1.5;
/**
 * Angle in radians, below which a sector is skipped however many nodes there are. At a radius of
 * 1000 it is 0.6 pixels.
 */
const MIN_EXTENT = 0.0006;
const MANY_NODES = 1000;
/**
 * In units, where an ordinary ring has 1. The artificial root is barely visible, so it takes less
 * room in the center.
 */
const [ARTIFICIAL_ROOT_RADIUS, ROOT_RADIUS] = [0.25, 0.5];

export interface SunburstView extends ViewOfNode<SunburstNode> {
  getOptions(): SunburstOptions;
  getEventManager(): TreeViewEventManager;
  __getNodeCount(): number;
  __getAngleExtent(): number;
  /** Layer for selected nodes, which must be above their neighbors. */
  getSelectedLayer(): Container;
  getEffectsLayer(): Container;
  getCenterPoint(): { readonly x: number; readonly y: number };
  expandCollapseNode(node: SunburstNode): void;
}

/** A sector of the ring around its parent. */
export class SunburstNode extends TreeNode<SunburstNode, SunburstNodeOptions> implements RadialNode<SunburstNode> {
  /**
   * Narrows the type without creating a field. A real field would be initialized after the base
   * constructor and overwrite what that has stored.
   */
  declare protected shape: Path | undefined;
  /**
   * In pixels and radians around the center of the sunburst. It is replaced as a whole and not
   * modified.
   */
  #sector: Sector = { inner: 0, outer: 0, start: 0, extent: 0 };
  /**
   * The layer the node was rendered into, kept so that it can return there when it is deselected.
   */
  #container: Container | undefined;
  #label: OutputText | undefined;
  #labelBackground: Rect | undefined;
  #button: IconButton | undefined;
  #content: CustomContent | undefined;
  /**
   * Result of the application's renderer, remembered because the content is rendered once while
   * labels are redrawn many times.
   */
  #hasContent = false;
  #focusEffect: KeyboardFocusEffect | undefined;
  /**
   * Fixed for the lifetime of the node, so a change of the option `expanded` needs new nodes.
   */
  readonly #isDisclosed: boolean;

  constructor(
    private readonly sunburst: SunburstView,
    options: SunburstNodeOptions,
  ) {
    super(sunburst, options);
    const { expanded } = sunburst.getOptions();
    // The artificial root can't be expanded by the user, so it is open whatever the keys say.
    // Without the option, every node is open.
    this.#isDisclosed = options.bArtificialRoot === true || !expanded || expanded.has(this.getId());
  }

  protected override get self(): SunburstNode {
    return this;
  }

  __getRadius(): number {
    if (this.isArtificialRoot()) return ARTIFICIAL_ROOT_RADIUS;
    // The root is a disc and not a ring, so it takes half the thickness: a radius of 2 counts as 1
    // unit there and as 2 elsewhere.
    return (this.options.radius ?? 1) * (this.getParentNode() ? 1 : ROOT_RADIUS);
  }

  isDisclosed(): boolean {
    return this.#isDisclosed;
  }

  isExpandCollapseEnabled(): boolean {
    const { nodeDefaults } = this.sunburst.getOptions();
    // The node's own option takes precedence over the default for all nodes.
    const isShown = (this.options.showDisclosure ?? nodeDefaults?.showDisclosure) === 'on';
    return isShown && !this.isArtificialRoot() && this.hasChildren();
  }

  /**
   * Called for the nodes before a new layout. The old sector stays, but the node isn't rendered
   * until setLayoutParams is called again.
   */
  clearLayout(): void {
    this.hasLayout = false;
  }

  setLayoutParams(inner: number, outer: number, start: number, extent: number): void {
    this.#sector = { inner, outer, start, extent };
    // A sector without an angle has nothing to draw, so it counts as not laid out.
    this.hasLayout = extent > 0;
  }

  override render(container: Container): void {
    if (!this.hasLayout) return;
    const { className, svgClassName, style, svgStyle } = this.options;
    const shape = new Path(this.view.getCtx(), createPathCmd(this.#sector));
    this.#container = container;
    this.shape = shape;
    container.addChild(shape);
    this.#paint(shape);
    const name = className ?? svgClassName;
    if (name) shape.setClassName(name);
    const ownStyle = toStyle(style ?? svgStyle);
    if (ownStyle) shape.setCSSStyle(ownStyle);
    this.sunburst.getEventManager().associate(shape, this);
    if (!this.isArtificialRoot()) {
      shape.setAriaRole('img');
      this.updateAriaLabel();
    }
    // Children come before the label, so that the label lies above their shapes if they share a
    // layer.
    this.renderChildren(container);
    this.#createLabel();
  }

  #paint(shape: Path): void {
    const { nodeDefaults } = this.sunburst.getOptions();
    const { borderColor = nodeDefaults?.borderColor, borderWidth = nodeDefaults?.borderWidth } = this.options;
    shape.setFill(this.getFill());
    if (this.isArtificialRoot()) {
      // The artificial root stays in the scene as the start of the rendering, but can hardly be
      // seen and doesn't react to the pointer.
      shape.setAlpha(0.001);
      shape.setMouseEnabled(false);
      return;
    }
    // On a thinner sector, only the border would be visible.
    const isThick = borderWidth && this.#sector.extent * this.#sector.outer > 3 * borderWidth;
    // With a border of 1, an extent of 0.02 at radius 100 is an arc of 2 pixels and gets no
    // border, while 0.04 gives 4 pixels and gets one.
    if (isThick) shape.setStroke(new Stroke(borderColor, 1, borderWidth));
    const { hoverColor, selectedInnerColor, selectedOuterColor } = nodeDefaults ?? {};
    const hasThinStrokes = this.view.getCtx().getThemeBehavior() === 'fernwick';
    const selectedStrokes = [
      new Stroke(selectedInnerColor, 1, hasThinStrokes ? 1 : 1.5),
      new Stroke(selectedOuterColor, 1, 3.5),
    ] as const;
    shape.setSelectedStroke(...selectedStrokes);
    // With thin strokes, a selected node looks the same whether or not it is hovered, and the
    // others are outlined in their own color. Otherwise the hover color replaces the selection
    // strokes.
    if (hasThinStrokes) {
      shape.setHoverStroke(new Stroke(selectedInnerColor, 1, 1), new Stroke(this.getColor(), 1, 3.5));
      shape.setSelectedHoverStroke(...selectedStrokes);
    } else {
      shape.setHoverStroke(new Stroke(hoverColor, 1, 3));
      shape.setSelectedHoverStroke(new Stroke(hoverColor, 1, 3));
    }
    if (this.isSelectable() || this.isDrillable()) shape.setCursor('pointer');
  }

  /** If there are many nodes, skips those that are too thin to be told apart from their neighbor. */
  renderChildren(container: Container): void {
    const areMany = this.sunburst.__getNodeCount() >= MANY_NODES;
    let lastEnd = 0;
    for (const child of this.getChildNodes()) {
      // Skipping a child also skips its descendants, since they are rendered by it.
      if (!child.hasLayout || child.#sector.extent < MIN_EXTENT) continue;
      const { outer, start, extent } = child.#sector;
      const end = (start + extent) * outer;
      // At radius 100, extents of 0.01 are 1 pixel wide. If the last drawn sector ends at 300, the
      // one that ends at 301 is skipped and the one at 302 is drawn. The distance is absolute
      // because sorting and reading direction can place children in another order around the
      // circle.
      if (areMany && extent * outer < MIN_ARC && Math.abs(end - lastEnd) < MIN_ARC) continue;
      child.render(container);
      // Remembers drawn sectors but not skipped ones. Otherwise a long row of thin sectors would
      // disappear completely.
      lastEnd = end;
    }
  }

  /** Selected nodes are above their neighbors. */
  get #layer(): Container | undefined {
    return this.isSelectedNow ? this.sunburst.getSelectedLayer() : this.#container;
  }

  #createLabel(): void {
    const container = this.#layer;
    const text = this.getLabel();
    const { nodeDefaults } = this.sunburst.getOptions();
    const display = this.options.labelDisplay ?? nodeDefaults?.labelDisplay;
    const { extent } = this.#sector;
    // There is no radius to follow on a full circle, so its label is horizontal whatever the
    // option says.
    const isFullCircle = extent >= this.sunburst.__getAngleExtent();
    // Content that the application renders in the center replaces the label.
    if (!container || this.#renderRootContent(container)) return;
    // During an animation the root can have less than a full circle, and then it has no label.
    if (!text || !display || display === 'off' || (this.isRootNode() && !isFullCircle)) return;
    const style = this.getLabelStyle();
    // The computed text color is a fallback, so a color from the options is kept.
    if (!style.getStyle(CSSStyle.COLOR)) style.merge(new CSSStyle(`color: ${this.GetNodeTextColor()}`));
    const minLength = nodeDefaults?.labelMinLength ?? 1;
    const content = { text, style, textSize: this.getTextSize(), minLength };
    // The choice `auto` follows the radius, except on Windows, where the label is horizontal.
    const isAlongRadius = display === 'rotated' || (display === 'auto' && Agent.os !== 'windows');
    const align = this.options.labelHalign ?? nodeDefaults?.labelHalign;
    const context = this.view.getCtx();
    this.#label =
      isAlongRadius && !isFullCircle
        ? createRotated(context, this.#sector, content, align, container)
        : createHorizontal(context, this.#sector, content, container);
    // A pattern would make the text hard to read, so it gets a white background unless another
    // color is set.
    const background = this.getLabelBackgroundColor() ?? (this.hasPattern() ? '#FFFFFF' : undefined);
    if (!this.#label || !background) return;
    const { x, y, w, h } = this.#label.getDimensions();
    this.#labelBackground = new Rect(context, x, y, w, h);
    // A rotated label has its angle and position in its matrix, so the rectangle needs the same
    // one to lie behind it.
    this.#labelBackground.setMatrix(this.#label.getMatrix());
    this.#labelBackground.setFill(new SolidFill(background));
    this.#labelBackground.setMouseEnabled(false);
    // The background is added first, so that the text is drawn over it.
    container.addChild(this.#labelBackground);
    container.addChild(this.#label);
  }

  /**
   * Renders the content that the application shows in the center instead of the label. Returns false if there is none.
   */
  #renderRootContent(container: Container): boolean {
    const renderer = this.sunburst.getOptions().rootNodeContent?.renderer;
    if (!renderer || !this.isRootNode()) return false;
    // Labels are redrawn whenever the node has moved, but the content stays.
    if (this.#content) return this.#hasContent;
    const { x, y } = this.sunburst.getCenterPoint();
    const { outer } = this.#sector;
    const square = (half: number) => ({ x: x - half, y: y - half, width: 2 * half, height: 2 * half });
    // The largest square that fits in the circle: a radius of 100 gives a side of 141.4, while the
    // outer bounds have 200.
    const innerBounds = square(outer * Math.SQRT1_2);
    const { id, data, itemData, component } = this.getDataContext();
    this.#content = new CustomContent(this.view.getCtx());
    container.addChild(this.#content);
    this.sunburst.getEventManager().associate(this.#content, this);
    const context = { outerBounds: square(outer), innerBounds, id, data, itemData, component };
    const bounds = new Rectangle(innerBounds.x, innerBounds.y, innerBounds.width, innerBounds.height);
    // If the renderer provides nothing, the result is false and the caller goes on to draw the
    // normal label.
    this.#hasContent = this.#content.renderContent(renderer, context, bounds);
    return this.#hasContent;
  }

  /**
   * Shows or hides the button that expands or collapses the node. It would cover the label if it were always visible.
   */
  showButton(isShown: boolean): void {
    // Created when it is first needed, which saves a button for every node that is never hovered
    // or focused. Nodes that can't be expanded or collapsed don't get one.
    if (isShown) this.#button ??= this.#createButton();
    const button = this.#button;
    if (!button) return;
    // Doesn't move the button within its layer: the browser would report again that the pointer has entered it.
    if (isShown && button.getParent() !== this.#layer) this.#layer?.addChild(button);
    // A hidden button stays in its layer, so it can be shown again without being created anew.
    button.setVisible(isShown);
    this.#placeButton();
  }

  #createButton(): IconButton | undefined {
    if (!this.isExpandCollapseEnabled()) return undefined;
    const context = this.view.getCtx();
    const { _resources = {}, translations } = this.sunburst.getOptions();
    // The icon stands for what a click does and not for the current state. Without an icon there
    // is no button.
    const icon = _resources[this.#isDisclosed ? 'collapse' : 'expand'];
    const style = typeof icon === 'string' ? ToolkitUtils.getIconStyle(context, icon) : undefined;
    if (!style) return undefined;
    const tooltip = this.#isDisclosed ? translations?.tooltipCollapse : translations?.tooltipExpand;
    const callback = () => this.sunburst.expandCollapseNode(this);
    const button = new IconButton(context, 'outlined', { style, size: ICON_SIZE }, { callback });
    button.setTooltip(tooltip);
    // The peer leads from the button back to this node, so the event manager can treat both as
    // one.
    this.sunburst.getEventManager().associate(button, new TreeNodePeer(this, tooltip));
    return button;
  }

  /** Places the button at the middle of the outer edge. */
  #placeButton(): void {
    const { inner, outer, start, extent } = this.#sector;
    const isInCenter = inner === 0;
    // On a ring, the button touches the outer edge. On the disc in the center it is straight below
    // the middle and further inside: a radius of 50 puts its center at (0, 34).
    const { x, y } = calcPointOnArc(
      isInCenter ? outer - ICON_SIZE : outer - ICON_SIZE / 2,
      isInCenter ? Math.PI / 2 : start + extent / 2,
    );
    // The position is that of the button's corner, so half its size is subtracted.
    this.#button?.setTranslate(x - ICON_SIZE / 2, y - ICON_SIZE / 2);
  }

  /** Updates the shapes after the layout has changed. */
  updateShapes(): void {
    this.shape?.setCmds(createPathCmd(this.#sector));
    this.#redrawLabel();
    // Visits the whole branch. Nodes that weren't rendered have no shape and are passed over.
    for (const child of this.getChildNodes()) child.updateShapes();
  }

  #redrawLabel(): void {
    // The label is made anew instead of being moved, since its length, angle and even its presence
    // depend on the sector.
    for (const part of [this.#label, this.#labelBackground]) part?.removeFromParent();
    this.#label = undefined;
    this.#labelBackground = undefined;
    // A node that isn't drawn loses its label and gets no new one.
    if (this.isDrawn()) this.#createLabel();
    this.#placeButton();
  }

  override getDisplayables(): readonly Displayable[] {
    // The order is also the stacking order, because setSelected adds the parts to the layer one
    // after the other. The button comes last, so it stays above the label.
    const parts = [this.shape, this.#labelBackground, this.#label, this.#content, this.#button];
    return parts.filter((part) => part !== undefined);
  }

  override hideContent(): void {
    this.#content?.setAlpha(0);
  }

  copySector(): Shape | undefined {
    return this.shape?.copyShape();
  }

  override highlight(isDimmed: boolean, alpha: number): void {
    // Changing its opacity would make the artificial root visible.
    if (!this.isArtificialRoot()) super.highlight(isDimmed, alpha);
  }

  /** Moves the node and everything drawn on it above its neighbors, which would cover its border. */
  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    // The target layer depends on whether the node is selected, so the parts move after the base
    // class has handled the change. Deselecting takes them back to their first layer.
    for (const part of this.getDisplayables()) this.#layer?.addChild(part);
    this.updateAriaLabel();
  }

  protected override getStates(): readonly (string | undefined)[] {
    const { stateExpanded, stateCollapsed } = this.sunburst.getOptions().translations ?? {};
    if (!this.isExpandCollapseEnabled()) return [];
    return [this.#isDisclosed ? stateExpanded : stateCollapsed];
  }

  override getKeyboardBoundingBox(space?: Displayable): Rectangle {
    // A node without a shape has an empty box.
    return this.shape?.getDimensions(space) ?? new Rectangle();
  }

  override showKeyboardFocusEffect(): void {
    const { shape } = this;
    if (!shape) return;
    // The rectangle is a placeholder, as the outline of the sector replaces it below.
    this.#focusEffect = new KeyboardFocusEffect(this.view.getCtx(), this.sunburst.getEffectsLayer(), new Rectangle(), {
      isOnTop: true,
    });
    const ring = shape.copyShape();
    ring.setFill();
    ring.setMouseEnabled(false);
    // Half of a stroke lies on each side of the outline, so the doubled width leaves the intended
    // one outside the sector.
    ring.setStroke(new Stroke(Agent.getFocusColor(), 1, 2 * KeyboardFocusEffect.FOCUS_STROKE_WIDTH));
    this.#focusEffect.setEffect(ring);
    this.#focusEffect.show();
    this.setShowingFocus(true);
    this.showHoverEffect();
  }

  override hideKeyboardFocusEffect(): void {
    this.#focusEffect?.hide();
    this.setShowingFocus(false);
    this.hideHoverEffect();
  }

  /** Center of the sector, in degrees. The lower half of the sunburst is below 180. */
  get #centerAngle(): number {
    return normalizedRadToDeg(this.#sector.start + this.#sector.extent / 2);
  }

  override getNextNavigable(event: BaseEvent): Peer {
    // Ctrl and the space bar act on the focused node, so the focus stays where it is.
    if (!isKeyboardEvent(event) || (event.keyCode === SPACE && event.ctrlKey)) return this;
    const { keyCode } = event;
    if (keyCode === UP_ARROW || keyCode === DOWN_ARROW) return this.#goAlongRadius(event);
    if (keyCode !== LEFT_ARROW && keyCode !== RIGHT_ARROW) return this;
    // Left and right move among the drawn nodes of the same depth, across the borders between
    // parents.
    const ring = (this.sunburst.getRootNode()?.getNodesBelow(this.getDepth()) ?? []).filter((node) => node.isDrawn());
    const step = keyCode === LEFT_ARROW ? -1 : 1;
    // Adding the length keeps the index from becoming negative: from 0 in a ring of 5, the left
    // arrow leads to 4. An empty ring leads to this node.
    const next = ring[(ring.indexOf(this) + step + ring.length) % ring.length] ?? this;
    // Lets the user return to this node when moving away from the center again.
    next.MarkAsLastVisitedChild();
    return next;
  }

  /** The up arrow leads outward in the upper half, and inward in the lower one. */
  #goAlongRadius(event: ToolkitKeyboardEvent): SunburstNode {
    // An angle of exactly 180 belongs to the lower half, so each angle belongs to one arrow.
    const isInHalf = (degrees: number) => (event.keyCode === UP_ARROW ? degrees > 180 : degrees <= 180);
    const parent = this.getParentNode();
    // The arrow points towards the center here: at 90 degrees, the up arrow leads to the parent.
    // The artificial root can't have the focus, so its children keep it.
    if (parent && !isInHalf(this.#centerAngle)) {
      const next = parent.isArtificialRoot() ? this : parent;
      next.MarkAsLastVisitedChild();
      return next;
    }
    const lastVisited = this.getLastVisitedChild();
    // Prefers the child the user came from, provided that it lies in the direction of the arrow.
    if (lastVisited?.isDrawn() && isInHalf(lastVisited.#centerAngle)) return lastVisited;
    const drawnChildren = this.getChildNodes().filter((node) => node.isDrawn());
    const adjacent = KeyboardHandler.getNextAdjacentNavigable<SunburstNode>(this, event, drawnChildren) ?? this;
    // Getting this node back means that no child was found next to it, so the angles decide.
    const next = adjacent === this ? this.#findNearest(drawnChildren, event) : adjacent;
    next.MarkAsLastVisitedChild();
    return next;
  }

  /**
   * Finds the node with the closest angle. Wide sectors have bounding boxes that extend around the center, so none of
   * them counts as adjacent.
   */
  #findNearest(nodes: readonly SunburstNode[], { keyCode }: ToolkitKeyboardEvent): SunburstNode {
    // The root surrounds the center and has no direction of its own, so the arrow decides: 270 is
    // the top and 90 the bottom.
    const targetAngle = this.getParentNode() ? this.#centerAngle : keyCode === UP_ARROW ? 270 : 90;
    const distanceOf = (node: SunburstNode) => {
      const distance = Math.abs(node.#centerAngle - targetAngle);
      // Angles of 350 and 10 differ by 340 one way and by 20 the other, and the smaller value
      // counts.
      return Math.min(distance, 360 - distance);
    };
    // Sorts a copy. Without drawn children, the focus stays on this node.
    return nodes.toSorted((one, other) => distanceOf(one) - distanceOf(other))[0] ?? this;
  }

  /** Returns the values to animate. The node moves the shorter way around the circle. */
  override GetAnimParams(reference?: readonly number[]): number[] {
    const { inner, outer, start, extent } = this.#sector;
    const referenceStart = reference?.[2] ?? start;
    // From 6.2 to 0.1 a sector would go back almost a full turn. A start of 0.1 becomes 6.38
    // instead, so it moves forward by 0.18. Without a reference, the start is unchanged.
    const offset = referenceStart - start > Math.PI ? 2 * Math.PI : start - referenceStart > Math.PI ? -2 * Math.PI : 0;
    // SetAnimParams reads the values in this order, and the start must stay third because the
    // reference is read by its index.
    return [inner, outer, start + offset, extent, ...this.getColorParams()];
  }

  /**
   * Applies one step of the animation. The sector is set first, since the path, the label and the
   * button are computed from it.
   */
  override SetAnimParams([inner = 0, outer = 0, start = 0, extent = 0, ...color]: readonly number[]): void {
    this.#sector = { inner, outer, start, extent };
    this.setColorParams(color);
    this.shape?.setCmds(createPathCmd(this.#sector));
    this.shape?.setFill(this.getFill());
    this.#redrawLabel();
  }
}
