/*
 * Keeps the data, tree links, selection and color of a node, and animates the change from an old
 * node to its successor. `setChildNodes` creates the links that depth and ancestry are read from.
 * Subclasses supply the shape and the numbers that describe it; `animateUpdate` compares these
 * between the old and the new node, and adds a fade or a gradual change to the handler. Separate
 * parts of a node's picture pass requests for the ID and hover effects on to the node.
 */
import { compareValues } from '../kernel/equality.ts';
import { Animator } from '../plx/anim/animator.ts';
import { CustomAnimation } from '../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../plx/anim/fades.ts';
import type { Id, Peer } from '../plx/component/contract.ts';
import type { Rectangle } from '../plx/geom/rectangle.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import type { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { SimpleObjPeer } from '../plx/input/simpleObjPeer.ts';
import type { TooltipContent } from '../plx/overlay/htmlTooltipManager.ts';
import type { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { Displayable } from '../plx/scene/displayable.ts';
import type { Fill } from '../plx/scene/fill.ts';
import { PatternFill } from '../plx/scene/patternFill.ts';
import { SolidFill } from '../plx/scene/solidFill.ts';
import type { Shape } from '../plx/shapes/shape.ts';
import { ColorUtils } from '../plx/style/colorUtils.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { isDrillAnimation } from './treeDrillAnimationHandler.ts';
import type { NodeStyle, TreeNodeOptions, TreeViewOptions } from './treeOptions.ts';

/** Order of the phases of an animated change. */
export const Priority = { delete: 0, update: 1, insert: 2 } as const;

const TEXT_SIZE = 11;

/**
 * An existing CSSStyle is returned as it is, not copied, so changing the result would also change
 * the options it came from.
 */
export const toStyle = (style: NodeStyle | undefined): CSSStyle | undefined =>
  style === undefined || style instanceof CSSStyle ? style : new CSSStyle(style);

export const isKeyboardEvent = (event: BaseEvent): event is ToolkitKeyboardEvent => 'keyCode' in event;

/** A part of a node's picture with its own tooltip or action. */
export class TreeNodePeer extends SimpleObjPeer {
  #isDrillable = false;

  constructor(
    readonly node: Peer,
    ...content: ConstructorParameters<typeof SimpleObjPeer>
  ) {
    super(...content);
  }

  /**
   * The part answers with the ID of its node, so a lookup by ID leads to the node and not to the
   * part.
   */
  getId(): Id {
    return this.node.getId?.();
  }

  isDrillable(): boolean {
    return this.#isDrillable;
  }

  /** Clicking this part doesn't change the selection. */
  isUnrelatedToSelection(): boolean {
    return true;
  }

  setDrillable(isDrillable: boolean): void {
    this.#isDrillable = isDrillable;
  }

  showHoverEffect(): void {
    this.node.showHoverEffect?.();
  }

  hideHoverEffect(): void {
    this.node.hideHoverEffect?.();
  }
}

/** Functions of the view that a node needs. */
export interface ViewOfNode<Node> {
  getCtx(): Context;
  getOptions(): TreeViewOptions;
  getRootNode(): Node | undefined;
  isSelectionSupported(): boolean;
  getAnimationDuration(): number;
  /** Returns the color that a custom property refers to. */
  resolveColor(color: string): string;
}

/** A node of a tree view, with its data and its behavior. Each type of view defines the look of its nodes. */
export abstract class TreeNode<Self extends TreeNode<Self>, Options extends TreeNodeOptions = TreeNodeOptions>
  implements Peer
{
  /**
   * `isDrawn` needs both this and `shape`. Until then the node is left out of fades and moves.
   */
  protected hasLayout = false;
  protected isSelectedNow = false;
  protected shape: Shape | undefined;
  #parent: Self | undefined;
  #children: readonly Self[] = [];
  #lastVisitedChild: Self | undefined;
  #color: string;
  #isShowingFocus = false;

  constructor(
    protected readonly view: ViewOfNode<Self>,
    protected readonly options: Options,
  ) {
    this.#color = options.color ?? '#000000';
  }

  /** This node, with its specific type. */
  protected abstract get self(): Self;
  abstract render(container: Container): void;
  abstract getNextNavigable(event: BaseEvent): Peer;
  abstract getKeyboardBoundingBox(space?: Displayable): Rectangle;
  abstract showKeyboardFocusEffect(): void;
  abstract hideKeyboardFocusEffect(): void;
  /** Returns the values that an animation changes gradually. The last three are the color. */
  abstract GetAnimParams(reference?: readonly number[]): number[];
  abstract SetAnimParams(params: readonly number[]): void;
  protected abstract getStates(): readonly (string | undefined)[];

  /**
   * Must follow the same rule as `idOfOptions`, because the drill animation compares IDs of nodes
   * with IDs taken from options.
   */
  getId(): Id {
    return this.options.id ?? this.options.label;
  }

  getLabel(): string | undefined {
    return this.options.label;
  }

  getOptions(): Options {
    return this.options;
  }

  /** Returns 0 if the value is missing or can't be drawn, so that it doesn't affect its siblings. */
  getSize(): number {
    // A negative value passes through unchanged. The treemap layouts count it as 0 themselves.
    const size = Number(this.options.value ?? 0);
    return Number.isFinite(size) ? size : 0;
  }

  getColor(): string {
    return this.#color;
  }

  getFill(): Fill {
    const { pattern } = this.options;
    return pattern ? new PatternFill(pattern, this.#color, '#ffffff') : new SolidFill(this.#color);
  }

  hasPattern(): boolean {
    return Boolean(this.options.pattern);
  }

  /**
   * A node without categories forms one of its own, named after its ID.
   */
  getCategories(): readonly string[] {
    return this.options.categories ?? [String(this.getId())];
  }

  getParentNode(): Self | undefined {
    return this.#parent;
  }

  getChildNodes(): readonly Self[] {
    return this.#children;
  }

  /**
   * The only place that sets the parent link, so depth and ancestry are right only after the whole
   * chain above has been linked. Children that are replaced keep their old link.
   */
  setChildNodes(children: readonly Self[]): void {
    this.#children = children;
    for (const child of children) child.#parent = this.self;
  }

  hasChildren(): boolean {
    return this.#children.length > 0;
  }

  getDepth(): number {
    return this.#parent ? this.#parent.getDepth() + 1 : 0;
  }

  /** Returns the descendants that are this many levels below the node. */
  getNodesBelow(levels: number): readonly Self[] {
    // With 0 the result is the node itself, and with 2 its grandchildren. A branch that ends
    // earlier adds nothing.
    return levels <= 0 ? [this.self] : this.#children.flatMap((child) => child.getNodesBelow(levels - 1));
  }

  /**
   * A node isn't its own descendant, because the search starts at the parent. For undefined the
   * result is false.
   */
  isDescendantOf(node: Self | undefined): boolean {
    for (let ancestor = this.#parent; ancestor; ancestor = ancestor.#parent) if (ancestor === node) return true;
    return false;
  }

  isArtificialRoot(): boolean {
    return this.options.bArtificialRoot === true;
  }

  isRootNode(): boolean {
    return this.view.getRootNode() === this.self;
  }

  isDrawn(): boolean {
    return this.hasLayout && this.shape !== undefined;
  }

  isDrillable(): boolean {
    const { drilling } = this.options;
    // Only an explicit 'on' or 'off' on the node counts. 'inherit' or a missing value leaves the
    // decision to the view.
    return (drilling === 'on' || drilling === 'off' ? drilling : this.view.getOptions().drilling) === 'on';
  }

  isDoubleClickable(): boolean {
    return this.isDrillable() && this.isSelectable();
  }

  isSelectable(): boolean {
    return this.view.isSelectionSupported() && this.options.selectable !== 'off' && !this.isArtificialRoot();
  }

  isSelected(): boolean {
    return this.isSelectedNow;
  }

  /**
   * The state is stored even if there is no shape yet, so whoever creates the shape later can read
   * it from `isSelectedNow`.
   */
  setSelected(isSelected: boolean): void {
    this.isSelectedNow = isSelected;
    this.shape?.setSelected(isSelected);
  }

  showHoverEffect(): void {
    this.shape?.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.shape?.hideHoverEffect();
  }

  highlight(_isDimmed: boolean, alpha: number): void {
    for (const node of this.getDisplayables()) node.setAlpha(alpha);
  }

  getDisplayables(): readonly Displayable[] {
    return this.shape ? [this.shape] : [];
  }

  /** Hides the application's content in the node, because it can't be animated. `highlight` shows it again. */
  hideContent(): void {}

  getTargetElem(): Element | undefined {
    return this.shape?.getElem();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  protected setShowingFocus(isShowing: boolean): void {
    this.#isShowingFocus = isShowing;
  }

  /** Returns the data that the application's renderers and description functions receive. */
  getDataContext(): Record<string, unknown> {
    const { options } = this;
    // Takes the two internal fields out of the copy, so that they don't show up in the data the
    // application gets.
    const { _noTemplate, _itemData, ...ownOptions } = options;
    const component = this.view.getOptions()._widgetConstructor;
    // With `_noTemplate`, the data is the item itself. Without an item it is the node's own
    // options object, and otherwise the copy without the internal fields.
    const data = _noTemplate ? _itemData : _itemData === undefined ? options : ownOptions;
    const { label } = options;
    const common = { id: this.getId(), label, value: options.value, color: this.#color, component };
    // `itemData` is left out entirely if there is no item, instead of being present as undefined.
    return { ...common, data, ...(_itemData !== undefined && { itemData: _itemData }) };
  }

  getShortDesc(): string | undefined {
    const { shortDesc, tooltip } = this.options;
    // The context is passed as a function, so it is built only if that function is called.
    return Displayable.resolveShortDesc(shortDesc ?? tooltip, () => this.getDataContext());
  }

  getDatatip(): TooltipContent | undefined {
    return this.isArtificialRoot() ? undefined : this.getShortDesc();
  }

  getDatatipColor(): string {
    return this.#color;
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected, stateDrillable } = this.view.getOptions().translations ?? {};
    // The order here is the order handed to the label: selection, states of the subclass,
    // drilling. Texts without a translation are undefined and are filtered out below.
    const states = [
      this.isSelectable() ? (this.isSelectedNow ? stateSelected : stateUnselected) : undefined,
      ...this.getStates(),
      this.isDrillable() ? stateDrillable : undefined,
    ];
    return Displayable.generateAriaLabel(
      this.getShortDesc() ?? this.getLabel(),
      states.filter((state) => state !== undefined),
    );
  }

  /**
   * The label contains the selection state, so call this after `isSelectedNow` has changed.
   * `setSelected` doesn't do it itself.
   */
  updateAriaLabel(): void {
    this.shape?.setAriaProperty('label', this.getAriaLabel());
  }

  getLabelStyle(): CSSStyle {
    const { nodeDefaults, styleDefaults } = this.view.getOptions();
    // Merges from general to specific: defaults of the view, defaults for nodes, then the node's
    // own style.
    return new CSSStyle()
      .merge(styleDefaults?._labelStyle)
      .merge(toStyle(nodeDefaults?.labelStyle))
      .merge(toStyle(this.options.labelStyle));
  }

  getLabelBackgroundColor(): string | undefined {
    return this.getLabelStyle().getStyle(CSSStyle.BACKGROUND_COLOR);
  }

  getTextSize(): number {
    // A size such as '12px' gives 12. A missing, unreadable or zero size gives the fallback of 11.
    return Number.parseFloat(this.getLabelStyle().getFontSize() ?? '') || TEXT_SIZE;
  }

  /** Returns a text color that is readable on the node. */
  GetNodeTextColor(): string {
    // A pattern mixes the node's color with white, so that color alone says nothing about the
    // background of the text.
    const background = this.hasPattern() ? undefined : this.view.resolveColor(this.#color);
    return ColorUtils.getContrastingTextColor(background) ?? '#000000';
  }

  getLastVisitedChild(): Self | undefined {
    return this.#lastVisitedChild;
  }

  /** Makes the keyboard focus return to this node when the user moves down from its parent. */
  MarkAsLastVisitedChild(): void {
    if (this.#parent) this.#parent.#lastVisitedChild = this.self;
  }

  animateUpdate(handler: DataAnimationHandler, old: Self): void {
    // In a drill, the handler has already received all nodes of both trees as flat lists. Matching
    // the children here as well would animate them twice.
    if (!isDrillAnimation(handler)) handler.constructAnimation(old.getChildNodes(), this.#children);
    // If the new node isn't drawn, the old one fades out, which does nothing if that wasn't drawn
    // either. A node that only now becomes visible fades in, and one drawn both times moves.
    if (!this.isDrawn()) old.fadeOut(handler);
    else if (!old.isDrawn()) this.#fadeIn(handler);
    else this.#move(handler, old);
  }

  #move(handler: DataAnimationHandler, old: Self): void {
    // The end values have to be read first, because this method later sets the node back to the
    // start values.
    const end = this.GetAnimParams();
    const start = old.GetAnimParams(end);
    // Without a difference there is nothing to animate, and the update color isn't shown either.
    if (compareValues(start, end)) return;
    const context = this.view.getCtx();
    const animation = new CustomAnimation(context, undefined, this.view.getAnimationDuration());
    animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, this, this.GetAnimParams, this.SetAnimParams, end);
    const { animationUpdateColor: color } = this.view.getOptions();
    const hasOtherColor =
      ColorUtils.getRGBA(this.options.color ?? '') !== ColorUtils.getRGBA(old.getOptions().color ?? '');
    const usesUpdateColor = color && (this.getSize() !== old.getSize() || hasOtherColor);
    // Puts the node in its old state, from which the animator leads to `end`. With an update
    // color, only the last three numbers are replaced: [10, 20, 255, 0, 0] and '#00ff00' start as
    // [10, 20, 0, 255, 0], so the node flashes green and then takes its own color.
    this.SetAnimParams(usesUpdateColor ? [...start.slice(0, -3), ...channelsOf(color)] : start);
    handler.add(animation, Priority.update);
  }

  /** When the user drills, the handler animates each node separately. */
  animateInsert(handler: DataAnimationHandler): void {
    this.#fadeIn(handler);
    if (!isDrillAnimation(handler)) for (const child of this.#children) child.animateInsert(handler);
  }

  animateDelete(handler: DataAnimationHandler): void {
    this.fadeOut(handler);
    if (!isDrillAnimation(handler)) for (const child of this.#children) child.animateDelete(handler);
  }

  #fadeIn(handler: DataAnimationHandler): void {
    const nodes = [...this.getDisplayables()];
    if (!this.isDrawn() || nodes.length === 0) return;
    handler.add(new AnimFadeIn(this.view.getCtx(), nodes, this.view.getAnimationDuration()), Priority.insert);
  }

  fadeOut(handler: DataAnimationHandler): void {
    const nodes = [...this.getDisplayables()];
    if (!this.isDrawn() || nodes.length === 0) return;
    // The old displayables move to the handler's container for deletions, so that they can fade
    // out apart from the new tree.
    for (const node of nodes) handler.getDeleteContainer().addChild(node);
    handler.add(new AnimFadeOut(this.view.getCtx(), nodes, this.view.getAnimationDuration()), Priority.delete);
  }

  protected getColorParams(): readonly number[] {
    return channelsOf(this.#color);
  }

  /** Keeps the original color if only the browser can resolve it. */
  protected setColorParams(channels: readonly number[]): void {
    const ownColor = this.options.color ?? '#000000';
    const [red = -1, green = -1, blue = -1] = channels;
    // A negative channel marks a color without readable numbers. On reaching the node's own
    // channels, the original text is also restored, so anything beyond red, green and blue, such
    // as its opacity, isn't lost when the animation ends.
    const keepsOwnColor = Math.min(red, green, blue) < 0 || compareValues(channelsOf(ownColor), channels);
    // Values between two colors are fractions, so 127.6 becomes 128.
    this.#color = keepsOwnColor ? ownColor : ColorUtils.makeRGB(Math.round(red), Math.round(green), Math.round(blue));
  }
}

/**
 * One unreadable channel makes all three -1, so that `setColorParams` never combines real channels
 * with missing ones.
 */
function channelsOf(color: string): readonly number[] {
  const channels = [ColorUtils.getRed(color), ColorUtils.getGreen(color), ColorUtils.getBlue(color)];
  return channels.some(Number.isNaN) ? [-1, -1, -1] : channels;
}
