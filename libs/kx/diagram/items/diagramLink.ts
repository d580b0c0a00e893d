/*
 * Draws a link as a stack of parts that follow one route: a transparent hit area, the visible
 * path, connectors at the ends, and wider lines beneath for hovering, selection and focus. Until
 * `setPoints` delivers a route, there is only the label; the first call creates the line, and
 * later calls move the existing parts. If the application supplies a renderer, `setPoints` hands
 * over to it and the built-in line isn't created. `showState` swaps the stroke and adds or removes
 * the lines beneath, so it needs both a route and a stroke.
 */
import type { Id } from '../../plx/component/contract.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { DiagramLinkOptions, LinkStroke } from '../diagramOptions.ts';
import { getRouteBounds, toCommands } from '../layout/routes.ts';
import { colorConnector, createConnector, getConnectorOffset, placeConnector } from './connectors.ts';
import { getDash, getStrokeCss, getUnderlayDash } from './dashes.ts';
import { DiagramItem } from './diagramItem.ts';
import type { DataContext, ItemRenderer, ItemRenderers, ItemState } from './itemState.ts';
import { ItemLabel } from './labels.ts';
import { DiagramLinkUnderlay } from './linkUnderlay.ts';
import type { DiagramView } from './view.ts';

/**
 * Extra width of the lines that are drawn beneath a link, in pixels: the line for hovering and selection, and the focus
 * ring.
 */
const [FEEDBACK_WIDTH, FOCUS_WIDTH] = [2, 6];

/**
 * Gives the hit area a path at construction. `setPoints` replaces it with the real route in the
 * same call that creates the hit area.
 */
const PLACEHOLDER_ROUTE: PathCommands = ['M', 0, 0, 'L', 1, 0];

/** A line between two nodes. A promoted link represents links to nodes in closed containers. */
export class DiagramLink extends DiagramItem<DiagramLinkOptions> {
  /** Innermost container that contains both ends. Undefined at the top level. */
  groupId: Id;
  /**
   * Node from which the keyboard focus has moved to this link. Up and down arrows move on to other links of that node.
   */
  keyboardFocusNode: Id;
  readonly #isPromoted: boolean;
  #points: PathCommands | undefined;
  #shape: Path | undefined;
  #hitArea: DiagramLinkUnderlay | undefined;
  #feedback: DiagramLinkUnderlay | undefined;
  #focusRing: DiagramLinkUnderlay | undefined;
  /**
   * Stroke from before the hover color was applied. It's set only while the link shows its hover
   * color, and its presence tells `showState` that there is something to restore.
   */
  #savedStroke: Stroke | undefined;
  readonly #connectors = new Map<'start' | 'end', Path>();

  constructor(view: DiagramView, data: DiagramLinkOptions, isPromoted = false) {
    super(view, data, 'link');
    this.#isPromoted = isPromoted;
  }

  /** Draws only the label. The line is drawn when the link has a route. */
  render(): void {
    this.label = new ItemLabel(this, this.data.label, this.data.labelStyle);
    this.setAriaRole('img');
    this.updateAriaLabel();
    this.view.getEventManager()?.associate(this, this);
  }

  isPromoted(): boolean {
    return this.#isPromoted;
  }

  getStartId(): Id {
    return this.data.startNode;
  }

  getEndId(): Id {
    return this.data.endNode;
  }

  /** Returns the ids of the links that a promoted link represents, otherwise the link's own id. */
  getRepresentedIds(): readonly Id[] {
    // A promoted link without `_links` returns an empty array, not its own id.
    return this.#isPromoted ? (this.data._links ?? []).map(({ id }) => id) : [this.getId()];
  }

  /** Returns the route exactly as it was passed to `setPoints`. */
  getPoints(): PathCommands | undefined {
    return this.#points;
  }

  /**
   * The first call creates the parts in `#createShape`, which also fills `#connectors` and
   * `#hitArea`, so it has to run before the lines that update them. The feedback line and the
   * focus ring exist only in some states and are skipped otherwise.
   */
  setPoints(points: PathCommands): void {
    this.#points = points;
    const renderer = this.getRenderers()?.renderer;
    if (renderer) {
      this.drawCustomContent(renderer);
      return;
    }
    const commands = toCommands(points);
    const width = this.getWidth();
    const shape = this.#shape ?? this.#createShape(points);
    shape.setCommandsArray(commands);
    for (const [end, connector] of this.#connectors) placeConnector(connector, points, end, width);
    this.#hitArea?.setRoute(points, commands, width);
    this.#feedback?.setRoute(points, commands, width);
    this.#focusRing?.setRoute(points, commands, width);
  }

  getWidth(): number {
    return this.data.width ?? 1;
  }

  getConnectorOffset(end: 'start' | 'end'): number {
    return getConnectorOffset(this.#connectorType(end), this.getWidth());
  }

  override getStroke(): Stroke | undefined {
    return this.#savedStroke ?? this.#shape?.getStroke();
  }

  /** Lets animations change the stroke, for example its width. */
  override setStroke(stroke?: Stroke): void {
    if (stroke) this.#paint(stroke);
  }

  /** Returns the elements that the application has drawn for the link. */
  getCustomElements(): readonly SVGElement[] {
    return this.content.getElements();
  }

  /** Returns the line in the application's own drawing, which the application marks with a class. */
  getDrawnPath(): Element | undefined {
    const selector = '.kx-diagram-link-path';
    for (const element of this.getCustomElements()) {
      // `querySelector` searches descendants only, so the element itself is tested first.
      const path = element.matches(selector) ? element : element.querySelector(selector);
      if (path) return path;
    }
    return undefined;
  }

  override getItemBounds(): Rectangle | undefined {
    const route = getRouteBounds(this.#points);
    const label = this.label?.getBox();
    return route && label ? route.getUnion(label) : (route ?? label);
  }

  getDataContext(): DataContext {
    const { id, label, _itemData, _links = [] } = this.data;
    const common = { id, type: this.#isPromoted ? ('promotedLink' as const) : ('link' as const), label };
    const items = _links.map((link) => link._itemData ?? link);
    if (!this.view.getOptions().nodeData) return { ...common, data: this.#isPromoted ? items : _itemData };
    if (!this.#isPromoted) return { ...common, data: this.data, itemData: _itemData };
    // The first link's `_noTemplate` decides the form of `data` for the whole array. Without
    // links, both forms are empty.
    return { ...common, data: _links[0]?._noTemplate ? items : _links, itemData: items };
  }

  protected override getRenderers(): ItemRenderers | undefined {
    return this.view.getOptions().linkContent;
  }

  protected override getAriaStates(): readonly (string | undefined)[] {
    return [this.getSelectionText(), this.#isPromoted ? this.getStrings().promotedLinkAriaDesc : undefined];
  }

  protected override drawContent(renderer: ItemRenderer, state: ItemState, previousState: ItemState): void {
    if (!this.#points) return;
    const dataContext = this.getDataContext();
    const request = { type: dataContext.type, content: undefined, dataContext, state, previousState };
    this.content.draw(renderer, { ...request, points: this.#points }, this.label?.node?.getOuterElem());
  }

  /** Changes the color of a hovered link. Wider lines beneath the link show that it's hovered, selected or focused. */
  protected override showState({ hovered, selected, focused }: ItemState): void {
    // `getStroke` prefers the saved stroke, so a repeated call during hovering saves the link's
    // own stroke again rather than the hover color. Without a built-in line there is no stroke,
    // and the method ends here.
    const stroke = this.getStroke();
    if (!this.#points || !stroke) return;
    // With this theme, a selected link keeps its own color while hovered. If it's selected during
    // hovering, the second branch below puts the saved stroke back.
    const keepsColor = this.getCtx().getThemeBehavior() === 'fernwick' && selected;
    if (hovered && !keepsColor) {
      this.#savedStroke = stroke;
      const [alpha, width] = [stroke.getAlpha(), stroke.getWidth()];
      this.#paint(new Stroke(this.data.hoverInnerColor, alpha, width, stroke.isFixedWidth(), stroke.getDashProps()));
    } else if (this.#savedStroke) {
      this.#paint(stroke);
      this.#savedStroke = undefined;
    }
    if (hovered || selected) {
      this.#feedback ??= this.#createUnderlay(this.#points);
      const { selectionColor, hoverOuterColor } = this.data;
      // Selection takes precedence over hovering. For a link that is 1 pixel wide, this line is 1
      // + 2 = 3 pixels wide and shows 1 pixel on both sides.
      this.#feedback.setStroke(this.#getFeedbackStroke(selected ? selectionColor : hoverOuterColor), FEEDBACK_WIDTH);
    } else this.#feedback = this.#removeUnderlay(this.#feedback);
    if (focused) {
      this.#focusRing ??= this.#createUnderlay(this.#points);
      const ringStroke = new Stroke(Agent.getFocusColor(), 1, this.#getDrawnWidth() + FOCUS_WIDTH, true);
      this.#focusRing.setStroke(ringStroke, FOCUS_WIDTH);
      // Puts the ring at the bottom even if it exists already, since a new feedback line is also
      // inserted at index 0. For a link 1 pixel wide, the ring is 7 pixels wide and would cover
      // the feedback line's 3 pixels.
      this.addChildAt(this.#focusRing, 0);
    } else this.#focusRing = this.#removeUnderlay(this.#focusRing);
  }

  get #style(): LinkStroke | undefined {
    // The first style that's set is used alone; the styles aren't merged.
    return this.data.svgStyle ?? this.data.style ?? this.data._style;
  }

  #connectorType(end: 'start' | 'end'): string | undefined {
    return end === 'start' ? this.data.startConnectorType : this.data.endConnectorType;
  }

  #getFeedbackStroke(color: string | undefined): Stroke {
    const dash = this.getCtx().isCustomElement() ? undefined : getUnderlayDash(this.#style);
    return new Stroke(color, 1, this.#getDrawnWidth() + FEEDBACK_WIDTH, true, dash);
  }

  /** Style sheets of the application may have made the line wider. */
  #getDrawnWidth(): number {
    const { svgClassName, className } = this.data;
    const isStyled = svgClassName || className || getStrokeCss(this.#style);
    // A computed width such as `3px` parses to 3. Without custom styling there is no string to
    // parse, the result is NaN, and the width from the data is used. A computed width of 0 falls
    // back the same way.
    const strokeWidth = isStyled && this.#shape && getComputedStyle(this.#shape.getElem()).strokeWidth;
    return Number.parseFloat(strokeWidth || '') || this.getWidth();
  }

  #createUnderlay(points: PathCommands): DiagramLinkUnderlay {
    const underlay = new DiagramLinkUnderlay(this.getCtx(), toCommands(points), new Stroke('#000000'));
    for (const end of ['start', 'end'] as const) underlay.addConnector(this.#connectorType(end), end, this.getWidth());
    underlay.setRoute(points, toCommands(points), this.getWidth());
    // Otherwise this wider line could keep the link hovered after the pointer has left the hit
    // area.
    underlay.setMouseEnabled(false);
    this.addChildAt(underlay, 0);
    return underlay;
  }

  /**
   * Returns undefined so that callers can remove the line and clear their field in one assignment.
   * Without a line, nothing happens.
   */
  #removeUnderlay(underlay: DiagramLinkUnderlay | undefined): undefined {
    underlay?.removeFromParent();
    underlay?.destroy();
  }

  #createShape(points: PathCommands): Path {
    const context = this.getCtx();
    const { color = 'currentColor', svgClassName, className, _hitDetectionOffset = 0 } = this.data;
    const width = this.getWidth();
    // Has an opacity of 0 but is as wide as the line plus `_hitDetectionOffset`: a width of 1 and
    // an offset of 10 give the pointer 11 pixels to hit.
    const hitArea = new DiagramLinkUnderlay(
      context,
      PLACEHOLDER_ROUTE,
      new Stroke('#000000', 0, width + _hitDetectionOffset, true),
    );
    this.#hitArea = hitArea;
    this.addChildAt(hitArea, 0);
    const shape = new Path(context);
    shape.setFill();
    const stroke = new Stroke(color, 1, width, true, getDash(this.#style));
    shape.setStroke(stroke);
    const css = getStrokeCss(this.#style);
    if (css) shape.setStyle(css);
    const name = svgClassName ?? className;
    if (name) shape.setClassName(name);
    this.#shape = shape;
    // The indexes set the stacking order: hit area at 0, line at 1, and connectors from 2 on, so
    // that they lie over the ends of the line.
    this.addChildAt(shape, 1);
    for (const end of ['start', 'end'] as const) {
      const connector = createConnector(context, this.#connectorType(end), stroke);
      if (!connector) continue;
      placeConnector(connector, points, end, width);
      this.#connectors.set(end, connector);
      this.addChildAt(connector, 2);
    }
    return shape;
  }

  /**
   * Line and connectors have to change together, or the connectors would keep the old color.
   */
  #paint(stroke: Stroke): void {
    this.#shape?.setStroke(stroke);
    for (const connector of this.#connectors.values()) colorConnector(connector, stroke);
  }
}
