/*
 * Turns one tree node into shapes: a leaf rectangle, or a group with an optional title bar, label
 * and isolate button. setLayoutParams() stores the box and returns the space left for children,
 * and render() then creates, places and paints the parts, with children before the label. The
 * placing and painting steps read the current box, so an animation can repeat them with
 * intermediate boxes. Hover, selection and keyboard focus change the existing parts and add
 * outlines in the effects layer of the treemap.
 */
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
import { Rect } from '../../plx/shapes/rect.ts';
import { ColorUtils } from '../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { MultilineText } from '../../plx/text/multilineText.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { TreeViewEventManager } from '../hierarchyEventManager.ts';
import { isKeyboardEvent, TreeNode, TreeNodePeer, toStyle, type ViewOfNode } from '../treeNode.ts';
import { getHeaderLabelStyle } from './header.ts';
import type { LaidOutNode } from './layouts.ts';
import type {
  HeaderDefaults,
  HeaderStyleKey,
  LabelDisplay,
  TreemapNodeOptions,
  TreemapOptions,
} from './treemapOptions.ts';

const { UP_ARROW, DOWN_ARROW, SPACE, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;

/**
 * BUFFER_X separates a label from the side it is aligned to, MIN_BUFFER is kept free on the other
 * side, and BUFFER_Y above and below. A box 100 wide leaves 100 - 5 - 2 = 93 for the text.
 */
const [BUFFER_X, BUFFER_Y, MIN_BUFFER] = [5, 2, 2];
const MIN_TITLE_HEIGHT = 22;
/**
 * ICON_GAP is the distance from the icon to the edge of the box and also the space between icon
 * and label.
 */
const [ICON_SIZE, ICON_GAP, TOUCH_MARGIN] = [12, 4, 3];

/**
 * What a node needs from its treemap. With this interface the module does not have to import the
 * class that creates the nodes.
 */
export interface TreemapView extends ViewOfNode<TreemapNode> {
  getOptions(): TreemapOptions;
  getEventManager(): TreeViewEventManager;
  __getMaxDepth(): number;
  getIsolatedNode(): TreemapNode | undefined;
  __isolate(node: TreemapNode): void;
  __showHoverEffect(box: Rectangle, stroke: Stroke): void;
  __hideHoverEffect(): void;
  /** Layer above all nodes. */
  getEffectsLayer(): Container;
  getDefaultNavigable(nodes: readonly TreemapNode[]): TreemapNode | undefined;
}

/**
 * Keeps sizes valid when borders and gaps exceed a tiny box: a width of 2 less 3 becomes 0.
 */
const nonNegative = (value: number) => Math.max(0, value);

/** A rectangle: a leaf, or a group with a title bar above its children. */
export class TreemapNode extends TreeNode<TreemapNode, TreemapNodeOptions> implements LaidOutNode<TreemapNode> {
  /**
   * Narrows the type of the inherited field without creating a new one, which could reset a value
   * set by the base class.
   */
  declare protected shape: Rect | undefined;
  /**
   * The box being drawn now. During an animation it differs from the final one.
   */
  #box = new Rectangle();
  /** Final position, which an animation leads to. */
  #finalBox = this.#box;
  /**
   * Holds the result of the last layout, not the plain option: it is `off` without a label or when
   * the title bar does not fit.
   */
  #labelDisplay: LabelDisplay = 'off';
  /**
   * Has a meaning only while isHeader() is true, since it keeps its value when the title bar is
   * dropped.
   */
  #titleHeight = 0;
  /** Background of the title bar. */
  #title: Rect | undefined;
  /**
   * Area below the title bar, behind the children.
   */
  #body: Rect | undefined;
  #label: TextNode | undefined;
  #labelBackground: Rect | undefined;
  #outline: Rect | undefined;
  #button: IconButton | undefined;
  #content: CustomContent | undefined;
  #focusEffect: KeyboardFocusEffect | undefined;

  constructor(
    private readonly treemap: TreemapView,
    options: TreemapNodeOptions,
  ) {
    super(treemap, options);
  }

  protected override get self(): TreemapNode {
    return this;
  }

  get #headerDefaults(): HeaderDefaults {
    return this.treemap.getOptions().nodeDefaults?.header ?? {};
  }

  isHeader(): boolean {
    return this.#labelDisplay === 'header';
  }

  isIsolated(): boolean {
    return this.treemap.getIsolatedNode() === this;
  }

  isIsolateEnabled(): boolean {
    // The option of the node itself wins over the default for all title bars.
    const isolate = this.options.header?.isolate ?? this.#headerDefaults.isolate;
    return this.hasChildren() && (isolate === 'on' || (isolate === 'auto' && !Agent.isTouchDevice()));
  }

  /**
   * Keeps the old box but makes render() skip the node until setLayoutParams() succeeds again.
   */
  clearLayout(): void {
    this.hasLayout = false;
  }

  /**
   * Returns the space in which children can be placed, or undefined if the width or height is not
   * positive. In that case the node is not drawn.
   */
  setLayoutParams(x: number, y: number, width: number, height: number): Rectangle | undefined {
    this.hasLayout = width > 0 && height > 0;
    if (!this.hasLayout) return undefined;
    this.#box = new Rectangle(x, y, width, height);
    this.#finalBox = this.#box;
    const defaults = this.treemap.getOptions().nodeDefaults;
    const display = this.hasChildren()
      ? (this.options.groupLabelDisplay ?? defaults?.groupLabelDisplay)
      : (this.options.labelDisplay ?? defaults?.labelDisplay);
    // A node without a label gets no title bar either, whatever the options say.
    this.#labelDisplay = this.getLabel() ? (display ?? 'off') : 'off';
    if (!this.isHeader()) return this.#box;
    const labelHeight = TextUtils.getTextStringHeight(this.view.getCtx(), this.#getHeaderStyle('labelStyle'));
    // The bar grows with the font: a text height of 18.2 gives 22, and 25.3 gives 26.
    this.#titleHeight = Math.max(MIN_TITLE_HEIGHT, Math.ceil(labelHeight));
    // With y = 10, a height of 100 and a bar of 22, the children get y = 32 and a height of 78. A
    // box lower than the bar drops the bar and leaves all its space to the children.
    if (height >= this.#titleHeight) return new Rectangle(x, y + this.#titleHeight, width, height - this.#titleHeight);
    this.#labelDisplay = 'off';
    return this.#box;
  }

  /**
   * The order of adding decides what lies on top: own shapes, then children, then label and
   * button.
   */
  override render(container: Container): void {
    if (!this.hasLayout) return;
    const context = this.view.getCtx();
    const { className, svgClassName, style, svgStyle } = this.options;
    const shape = new Rect(context);
    this.shape = shape;
    container.addChild(shape);
    if (this.isHeader()) {
      this.#body = new Rect(context);
      this.#title = new Rect(context);
      for (const part of [this.#body, this.#title]) container.addChild(part);
    }
    // Placing and painting are separate methods because SetAnimParams() repeats both for each
    // animation step.
    this.#placeShapes();
    this.#paint();
    // Class and style of the node come after #paint(), so they are applied on top of the default
    // look.
    const name = className ?? svgClassName;
    if (name) shape.setClassName(name);
    const ownStyle = toStyle(style ?? svgStyle);
    if (ownStyle) shape.setCSSStyle(ownStyle);
    for (const child of this.getChildNodes()) child.render(container);
    // Must follow the children: the label of a group lies above them, and it removes the labels it
    // covers, which have to exist by then.
    if (!this.#renderContent(container)) this.#createLabel(container);
    this.#createButton(container);
    for (const part of [shape, this.#title, this.#body]) this.treemap.getEventManager().associate(part, this);
    if (this.isSelectable() || this.isDrillable()) for (const part of [shape, this.#title]) part?.setCursor('pointer');
    shape.setAriaRole(this.hasChildren() ? 'group' : 'img');
    this.updateAriaLabel();
  }

  override getDisplayables(): readonly Displayable[] {
    const texts = [this.#labelBackground, this.#label, this.#content];
    // Includes the outline, although it sits in the effects layer and not in the container of the
    // node.
    const parts = [this.shape, this.#body, this.#title, ...texts, this.#button, this.#outline];
    return parts.filter((part) => part !== undefined);
  }

  override hideContent(): void {
    this.#content?.setAlpha(0);
  }

  /**
   * With gaps, one pixel stays free on the right and at the bottom. A group without a title bar is drawn only by its
   * children.
   */
  #placeShapes(): void {
    const { x, y, w, h } = this.#box;
    const height = this.#titleHeight;
    const hasGaps = this.treemap.getOptions().nodeSeparators !== 'bevels';
    if (this.isHeader()) {
      // With gaps, a box 100 wide gives an outer shape of 99 and an inner one of 97 starting at 1.
      // One pixel of the outer shape stays visible at the left, top and right as the border.
      this.shape?.setRect(x, y, nonNegative(w - (hasGaps ? 1 : 0)), height);
      this.#title?.setRect(x + 1, y + 1, nonNegative(w - (hasGaps ? 3 : 2)), height - 1);
      this.#body?.setRect(x, y + height, nonNegative(w - 1), nonNegative(h - height - 1));
    } else if (!hasGaps) this.shape?.setRect(x, y, w, h);
    else if (this.hasChildren()) this.shape?.setRect(x, y, 0, 0);
    else this.shape?.setRect(x, y, nonNegative(w - 1), nonNegative(h - 1));
  }

  #paint(): void {
    const { shape } = this;
    const options = this.treemap.getOptions();
    // There is nothing to paint before render() has created the shape.
    if (!shape) return;
    if (this.isHeader()) {
      this.ApplyHeaderStyle(shape, this.#title);
      return;
    }
    shape.setFill(this.getFill());
    shape.setStrokeAlignment('inner');
    const { selectedInnerColor, selectedOuterColor } = options.nodeDefaults ?? {};
    shape.setSelectedStroke(new Stroke(selectedInnerColor, 1, 1), new Stroke(selectedOuterColor, 1, 2));
    // The stroke runs inside the edge, so a box of 2 pixels or less would consist of nothing but
    // border.
    if (options.nodeSeparators === 'bevels' && Math.min(this.#box.w, this.#box.h) > 2) {
      shape.setStroke(new Stroke(ColorUtils.interpolateColor(this.getColor(), '#000000', 0.3), 1, 1));
    }
  }

  /** `outer` is the border of the title bar, `inner` its background. */
  ApplyHeaderStyle(outer: Rect, inner: Rect | undefined): void {
    const { borderColor = '#d6dfe6', backgroundColor = '#ffffff' } = this.#headerDefaults;
    const isColored = this.#hasNodeColor();
    // With the node color in use, the border is a mix of the border color and that color, so it
    // stays distinct from the bar.
    outer.setFill(
      new SolidFill(isColored ? ColorUtils.interpolateColor(borderColor, this.getColor(), 0.5) : borderColor),
    );
    const fill = isColored ? this.getFill() : new SolidFill(backgroundColor);
    inner?.setFill(fill);
    // The body takes the fill of the bar, so both look like one surface around the children.
    this.#body?.setFill(fill);
  }

  #hasNodeColor(): boolean {
    return (this.options.header?.useNodeColor ?? this.#headerDefaults.useNodeColor) === 'on';
  }

  #getHeaderStyle(key: HeaderStyleKey): CSSStyle {
    // Titles at the top level are bold only in trees at least three levels deep. At depth 1 with a
    // maximum depth of 2 they stay normal.
    const state = {
      defaults: this.#headerDefaults,
      headerOptions: this.options.header,
      isBold: this.getDepth() <= 1 && this.treemap.__getMaxDepth() >= 3,
      colorOnNode: this.#hasNodeColor() ? this.GetNodeTextColor() : undefined,
    };
    return getHeaderLabelStyle(state, key);
  }

  ApplyHeaderTextStyle(label: TextNode | undefined, key: HeaderStyleKey): void {
    // Title labels are created as OutputText. The test also skips a missing label.
    if (label instanceof OutputText) label.setCSSStyle(this.#getHeaderStyle(key));
  }

  /**
   * Creates the label, fits it into the free width and keeps it only if it fits. Without a fit
   * #label stays undefined, and the other methods treat the node as unlabeled.
   */
  #createLabel(container: Container): void {
    const text = this.getLabel();
    const { w, h } = this.#box;
    const style = this.isHeader() ? this.#getHeaderStyle(this.#plainStyleKey) : this.#getNodeLabelStyle();
    const textHeight = TextUtils.getTextStringHeight(this.view.getCtx(), style);
    if (!text || this.#labelDisplay === 'off' || this.getTextSize() > h) return;
    const isHeader = this.isHeader();
    const defaults = this.treemap.getOptions().nodeDefaults;
    const align = isHeader
      ? (this.options.header?.labelHalign ?? this.#headerDefaults.labelHalign ?? 'start')
      : (this.options.labelHalign ?? defaults?.labelHalign ?? 'center');
    // Space for the isolate button: 12 + 4 = 16 if the title bar can have one.
    const reservedWidth = isHeader && this.isIsolateEnabled() ? ICON_SIZE + ICON_GAP : 0;
    // A centered label must keep clear of the button on both sides to stay in the middle. For a
    // width of 100 and a button, `start` leaves 77 and `center` 61.
    const maxWidth = w - BUFFER_X - MIN_BUFFER - reservedWidth * (align === 'center' ? 2 : 1);
    if (maxWidth <= 0) return;
    const isWrapped = !isHeader && this.#isWrapped(text, style, maxWidth);
    const label = isWrapped ? new MultilineText(this.view.getCtx(), text) : new OutputText(this.view.getCtx(), text);
    label.setCSSStyle(style);
    this.#alignLabel(label, align, reservedWidth);
    const height = isHeader ? this.#titleHeight : h - 2 * BUFFER_Y;
    // At least one line of text is allowed even if the buffers leave less: with h = 18 and a text
    // height of 16, the limit is 16 and not 14.
    if (!TextUtils.fitText(label, maxWidth, Math.max(height, textHeight), container, defaults?.labelMinLength ?? 1))
      return;
    this.#label = label;
    if (isHeader) this.#finishTitle(label);
    else this.#finishLabel(label, container);
    // Runs after #finishLabel(), because the covered area depends on the final position of the
    // label.
    if (!isHeader) this.#removeCoveredLabels(label.getDimensions(container), container);
  }

  /** Removes the labels of descendants that the label of this group would cover. A label in a title bar covers none. */
  #removeCoveredLabels(space: Rectangle, container: Container): void {
    for (const child of this.getChildNodes()) {
      // Both areas are measured in the same container, so they can be compared. Labels in title
      // bars stay.
      if (!child.isHeader() && child.#label?.getDimensions(container).intersects(space)) child.#removeLabel();
      // Goes on below a child with a title bar too, since its descendants can have labels inside
      // their boxes.
      child.#removeCoveredLabels(space, container);
    }
  }

  #removeLabel(): void {
    // The background goes with the text, as it would otherwise remain as an empty patch.
    for (const part of [this.#label, this.#labelBackground]) part?.removeFromParent();
    this.#label = undefined;
    this.#labelBackground = undefined;
  }

  #isWrapped(text: string, style: CSSStyle, maxWidth: number): boolean {
    // Wrapping needs more than twice the text size in height: for a size of 12, a box of 24 stays
    // on one line and one of 25 may wrap.
    const isTall = this.#box.h > 2 * this.getTextSize();
    return (
      isTall &&
      style.getStyle('white-space') !== 'nowrap' &&
      TextUtils.getTextStringWidth(this.view.getCtx(), text, style) > maxWidth
    );
  }

  get #plainStyleKey(): HeaderStyleKey {
    return this.isDrillable() ? '_drillableLabelStyle' : 'labelStyle';
  }

  #getNodeLabelStyle(): CSSStyle {
    const style = this.getLabelStyle();
    // A color set in the label style wins. The color derived from the node is just the fallback.
    if (style.getStyle(CSSStyle.COLOR)) return style;
    return style.merge(new CSSStyle(`color: ${this.GetNodeTextColor()}`));
  }

  /** Aligns the label, and reserves space for the button at the end of the title bar. */
  #alignLabel(label: TextNode, align: 'start' | 'center' | 'end', reservedWidth: number): void {
    const { x, w } = this.#box;
    const isRightToLeft = Agent.isRightToLeft(this.view.getCtx());
    // `start` is left and `end` is right, and right-to-left text swaps them.
    const isLeft = (align === 'start') !== isRightToLeft;
    if (align === 'center') {
      label.setX(x + w / 2);
      label.alignCenter();
    } else if (isLeft) {
      // The button is at the left in right-to-left text, so a label aligned there starts after it:
      // with x = 0 and 16 reserved, at 21 instead of 5.
      label.setX(x + BUFFER_X + (isRightToLeft ? reservedWidth : 0));
      label.alignLeft();
    } else {
      // The mirrored case: with x = 0, w = 100 and 16 reserved, the label ends at 79 in
      // left-to-right text and at 95 in right-to-left text.
      label.setX(x + w - BUFFER_X - (isRightToLeft ? 0 : reservedWidth));
      label.alignRight();
    }
  }

  #finishTitle(label: TextNode): void {
    TextUtils.centerTextVertically(label, this.#box.y + 1 + this.#titleHeight / 2);
    if (!this.isDrillable()) {
      // Lets pointer events reach the title bar behind the text.
      label.setMouseEnabled(false);
      return;
    }
    // The text gets a peer of its own that is marked as drillable, while the rest of the bar stays
    // associated with the node. The datatip is passed as a function, so it is not computed here.
    const peer = new TreeNodePeer(this, undefined, () => this.getDatatip(), this.getDatatipColor());
    peer.setDrillable(true);
    label.setCursor('pointer');
    this.treemap.getEventManager().associate(label, peer);
  }

  #finishLabel(label: TextNode, container: Container): void {
    const { y, h } = this.#box;
    const box = label.getDimensions();
    const align = this.options.labelValign ?? this.treemap.getOptions().nodeDefaults?.labelValign;
    // For y = 0, h = 100 and a label 20 high, the top is 2, the bottom case gives 78, and the
    // middle one 40.
    if (align === 'top') label.setY(y + BUFFER_Y);
    else if (align === 'bottom') label.setY(y + h - BUFFER_Y - box.h);
    else label.setY(y + (h - box.h) / 2);
    label.setMouseEnabled(false);
    // The name of a group is on top of its children, which can have other colors and lines between them.
    const defaultColor = this.hasPattern() ? '#FFFFFF' : this.hasChildren() ? this.getColor() : undefined;
    // A background set for the label comes first. A leaf without a pattern has no default, and its
    // text is drawn directly on the fill.
    const backgroundColor = this.getLabelBackgroundColor() ?? defaultColor;
    if (!backgroundColor) return;
    // Measured again, because the earlier box was taken before the label was moved.
    const { x, y: top, w, h: height } = label.getDimensions();
    this.#labelBackground = new Rect(this.view.getCtx(), x, top, w, height);
    this.#labelBackground.setFill(new SolidFill(backgroundColor));
    this.#labelBackground.setMouseEnabled(false);
    container.addChild(this.#labelBackground);
    // Comes after the background so that the text is on top of it.
    container.addChild(label);
  }

  #createButton(container: Container): void {
    const { x, y, w } = this.#box;
    // The icon and its gaps need a width of at least 22: 22 - 1 - 8 = 13 exceeds 12, but 21 leaves
    // exactly 12 and gives no button.
    if (!this.isHeader() || !this.isIsolateEnabled() || w - 1 - 2 * ICON_GAP <= ICON_SIZE) return;
    const context = this.view.getCtx();
    const { _resources = {}, translations } = this.treemap.getOptions();
    const isIsolated = this.isIsolated();
    const icon = _resources[isIsolated ? 'restore' : 'isolate'];
    const style = typeof icon === 'string' ? ToolkitUtils.getIconStyle(context, icon) : undefined;
    if (!style) return;
    const margin = Agent.isTouchDevice() ? TOUCH_MARGIN : 0;
    const side = ICON_SIZE + 2 * margin;
    // On touch devices the background reaches 3 pixels beyond the icon on each side, 18 in all,
    // which enlarges the target without moving the icon.
    const background = new Rect(context, -margin, -margin, side, side);
    const callback = () => this.treemap.__isolate(this);
    const button = new IconButton(context, 'borderless', { style, size: ICON_SIZE }, { background, callback });
    const isRightToLeft = Agent.isRightToLeft(context);
    // For x = 0 and w = 100 the icon starts at 83 and ends 4 pixels before the gap at the right
    // edge.
    const left = isRightToLeft ? x + ICON_GAP : x + w - 1 - ICON_GAP - ICON_SIZE;
    button.setTranslate(left, y + 1 + (this.#titleHeight - 1 - ICON_SIZE) / 2);
    button.setTooltip(isIsolated ? translations?.tooltipRestore : translations?.tooltipIsolate);
    this.treemap.getEventManager().associate(button, this);
    this.#button = button;
    container.addChild(button);
  }

  /** Returns false if the node has to draw its label itself. */
  #renderContent(container: Container): boolean {
    const renderer = this.treemap.getOptions().nodeContent?.renderer;
    // Custom content is for leaves. A group keeps its label and title bar.
    if (!renderer || this.hasChildren()) return false;
    const { x, y, w, h } = this.#box;
    // Leaves out the pixel at the right and bottom that separates neighboring nodes.
    const bounds = new Rectangle(x, y, nonNegative(w - 1), nonNegative(h - 1));
    const { id, data, itemData, component } = this.getDataContext();
    this.#content = new CustomContent(this.view.getCtx());
    container.addChild(this.#content);
    this.treemap.getEventManager().associate(this.#content, this);
    const contentBounds = { x: bounds.x, y: bounds.y, width: bounds.w, height: bounds.h };
    // If the renderer yields nothing to show, the result lets render() fall back to the normal
    // label.
    return this.#content.renderContent(renderer, { bounds: contentBounds, id, data, itemData, component }, bounds);
  }

  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    // Must follow the base call, because hideHoverEffect() uses isSelectedNow to choose between
    // the selected and the plain look.
    if (this.isHeader()) this.hideHoverEffect();
    this.updateAriaLabel();
  }

  override showHoverEffect(): void {
    const isolated = this.treemap.getIsolatedNode();
    // While a group is isolated, nodes outside it do not react to hovering.
    if (!this.isDrawn() || (isolated && isolated !== this && !this.isDescendantOf(isolated))) return;
    if (this.isHeader()) this.#showHeaderHover();
    else this.#showNodeHover();
  }

  #showHeaderHover(): void {
    const {
      hoverBackgroundColor = '#ebeced',
      hoverOuterColor,
      hoverInnerColor,
      selectedOuterColor,
    } = this.#headerDefaults;
    const { x, y, w, h } = this.#box;
    const top = y + this.#titleHeight;
    this.#title?.setFill(new SolidFill(hoverBackgroundColor));
    // A selected node keeps the color of its selection outline while the pointer is over it.
    this.#showOutline(this.isSelectedNow ? selectedOuterColor : hoverOuterColor);
    // Half the stroke width of 3 is 1.5, so the stroke runs just inside the body. For w = 100 the
    // frame goes from 1.5 to 97.5 and its stroke covers 0 to 99.
    const frame = new Rectangle(x + 1.5, top + 1.5, nonNegative(w - 4), nonNegative(h - this.#titleHeight - 4));
    this.treemap.__showHoverEffect(frame, new Stroke(hoverInnerColor, 0.8, 3));
    this.ApplyHeaderTextStyle(this.#label, this.isDrillable() ? '_drillableHoverLabelStyle' : '_hoverLabelStyle');
  }

  #showNodeHover(): void {
    const { x, y, w, h } = this.#box;
    const { hoverColor, selectedInnerColor } = this.treemap.getOptions().nodeDefaults ?? {};
    const hasThinStroke = this.view.getCtx().getThemeBehavior() === 'fernwick';
    const inset = hasThinStroke ? 1.5 : 1;
    // The extra pixel leaves the gap free. With w = 100 the frame is 97 wide for the stroke of 2,
    // and 96 for the thin one, which stays one pixel off the edge.
    const frame = new Rectangle(x + inset, y + inset, nonNegative(w - 2 * inset - 1), nonNegative(h - 2 * inset - 1));
    this.treemap.__showHoverEffect(
      frame,
      new Stroke(hasThinStroke ? selectedInnerColor : hoverColor, 1, hasThinStroke ? 1 : 2),
    );
  }

  /**
   * Also serves setSelected() as the way to repaint a title bar, since it restores the look for
   * the current selection state.
   */
  override hideHoverEffect(): void {
    if (!this.isDrawn()) return;
    if (this.isHeader()) {
      const { selectedBackgroundColor = '#dae9f5', selectedOuterColor } = this.#headerDefaults;
      if (this.isSelectedNow) {
        this.#title?.setFill(new SolidFill(selectedBackgroundColor));
        this.#showOutline(selectedOuterColor);
        const key = this.isDrillable() ? '_drillableSelectedLabelStyle' : '_selectedLabelStyle';
        this.ApplyHeaderTextStyle(this.#label, key);
      } else {
        // Hovering and selection overwrite the fill of the bar, so the normal one is computed
        // again.
        if (this.shape) this.ApplyHeaderStyle(this.shape, this.#title);
        this.#outline?.removeFromParent();
        this.#outline = undefined;
        this.ApplyHeaderTextStyle(this.#label, this.#plainStyleKey);
      }
    }
    this.treemap.__hideHoverEffect();
  }

  #showOutline(color: string | undefined): void {
    const { x, y, w, h } = this.#box;
    if (!this.#outline) {
      // Created on first use and then just recolored. It is in the effects layer because the
      // children would cover it otherwise.
      this.#outline = new Rect(this.view.getCtx(), x, y, nonNegative(w - 1), nonNegative(h - 1));
      this.#outline.setFill();
      this.#outline.setMouseEnabled(false);
      this.#outline.setPixelHinting(true);
      this.treemap.getEffectsLayer().addChild(this.#outline);
    }
    this.#outline.setStroke(new Stroke(color));
  }

  /** Returns a shape that marks the node as the target of a drop. */
  getDropSite(): Rect {
    const { x, y, w, h } = this.#box;
    // A new shape for each call, which is not added to the picture here.
    return new Rect(this.view.getCtx(), x, y, nonNegative(w - 1), nonNegative(h - 1));
  }

  protected override getStates(): readonly (string | undefined)[] {
    return [this.isIsolated() ? this.treemap.getOptions().translations?.stateIsolated : undefined];
  }

  override getKeyboardBoundingBox(space?: Displayable): Rectangle {
    // Without a target space or a drawn shape, the box is returned in its own coordinates.
    return (space && this.shape?.ConvertCoordSpaceRect(this.#box, space)) ?? this.#box;
  }

  override showKeyboardFocusEffect(): void {
    const { x, y, w, h } = this.#box;
    const bounds = new Rectangle(x + 1, y + 1, nonNegative(w - 3), nonNegative(h - 3));
    // Created once and reused, so the bounds are those of the first time the node gets the focus.
    this.#focusEffect ??= new KeyboardFocusEffect(this.view.getCtx(), this.treemap.getEffectsLayer(), bounds, {
      isOnTop: true,
    });
    this.#focusEffect.show();
    this.setShowingFocus(true);
    // Keyboard focus highlights a node like the pointer does, and hideKeyboardFocusEffect() undoes
    // both.
    this.showHoverEffect();
  }

  override hideKeyboardFocusEffect(): void {
    this.#focusEffect?.hide();
    this.setShowingFocus(false);
    this.hideHoverEffect();
  }

  override getNextNavigable(event: BaseEvent): TreemapNode {
    // Ctrl+Space keeps the focus where it is, as does an event that is not from the keyboard.
    if (!isKeyboardEvent(event) || (event.keyCode === SPACE && event.ctrlKey)) return this;
    const next = this.#findNext(event);
    // Remembered so that a later move down from the parent returns to this node.
    next.MarkAsLastVisitedChild();
    return next;
  }

  #findNext(event: ToolkitKeyboardEvent): TreemapNode {
    const { keyCode, altKey } = event;
    const parent = this.getParentNode();
    if (keyCode === CLOSE_BRACKET || (altKey && keyCode === UP_ARROW)) {
      this.MarkAsLastVisitedChild();
      // The focus stays here if the parent is missing, not drawn or the root, so it cannot leave
      // the visible groups.
      return !parent?.isDrawn() || parent.isRootNode() ? this : parent;
    }
    if (keyCode === OPEN_BRACKET || (altKey && keyCode === DOWN_ARROW)) {
      const drawn = this.getChildNodes().filter((child) => child.isDrawn());
      // Prefers the child visited last, then the default among the drawn children. A leaf keeps
      // the focus.
      return this.getLastVisitedChild() ?? this.treemap.getDefaultNavigable(drawn) ?? this;
    }
    const topNode = this.treemap.getIsolatedNode() ?? this.treemap.getRootNode();
    // Arrow keys move among nodes of the same depth, counted from the top node: at depth 3 inside
    // an isolated group of depth 1, the candidates are 2 levels below.
    const levels = this.getDepth() - (topNode?.getDepth() ?? 0);
    const candidates = topNode?.getNodesBelow(levels).filter((node) => node.isDrawn());
    return KeyboardHandler.getNextNavigable<TreemapNode>(this, event, candidates, { prefersStraight: true }) ?? this;
  }

  override GetAnimParams(): number[] {
    const { x, y, w, h } = this.#box;
    // SetAnimParams() reads the numbers in this order, four for the box and the rest for the
    // color, so both methods must change together.
    return [x, y, w, h, ...this.getColorParams()];
  }

  /** Hides the label until the node reaches its final position. */
  override SetAnimParams([x = 0, y = 0, w = 0, h = 0, ...color]: readonly number[]): void {
    // Replaces just the current box. The final one stays, so the end of the animation can be
    // recognized below.
    this.#box = new Rectangle(x, y, w, h);
    this.setColorParams(color);
    this.#placeShapes();
    this.#paint();
    // Label and button were placed for the final box and do not move with the shapes, so they
    // would be out of place in between.
    const isAtFinalPosition = this.#box.equals(this.#finalBox);
    for (const part of [this.#label, this.#labelBackground, this.#button]) part?.setAlpha(isAtFinalPosition ? 1 : 0);
  }
}
