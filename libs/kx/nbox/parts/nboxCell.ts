/*
 * Draws one cell of the grid with a background, a header and a container for its nodes, and
 * animates it from the cell that it replaces. render determines the size, the area for the nodes
 * and the layout of the header, and the other methods build on these. The header's texts can be
 * replaced later: renderHeader removes the old ones first, and hideHeader and renderCount change
 * the header's state and then call it. A maximized cell keeps its nodes in a scroller below the
 * header, other cells in a plain container, and getChildArea and getChildContainer cover this
 * difference.
 */
import { formatWhole } from '../../charts/axis/valueFormatter.ts';
import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { IconButton } from '../../plx/controls/iconButton.ts';
import { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import { Point } from '../../plx/geom/point.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { Container } from '../../plx/scene/container.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { Shadow } from '../../plx/scene/shadow.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import type { NBoxCellOptions } from '../nboxOptions.ts';
import { FocusablePart } from './focusable.ts';
import { changeColor, fadeIn, fadeOutWithParent, moveFrom, moveTo, Phase } from './motion.ts';
import { createText, type NBoxView, toStyle } from './view.ts';

/** Parses the first shadow of a computed `box-shadow`. Undefined for "none". */
function toShadow(boxShadow: string | undefined): Shadow | undefined {
  // Expects the color first, as in "rgba(0, 0, 0, 0.2) 0px 2px 4px 0px", which gives the offsets 0
  // and 2 and a blur of 4, halved to 2. The color may contain spaces, since its group extends up
  // to the first length in pixels. Without a match all parts are undefined.
  const [, color, dx, dy, blur] = /^(.+?) (-?[\d.]+)px (-?[\d.]+)px ([\d.]+)px/.exec(boxShadow ?? '') ?? [];
  // The blur radius in a style sheet is twice the standard deviation.
  return color === undefined ? undefined : new Shadow(Number(dx), Number(dy), Number(blur) / 2, color);
}

const CLOSE_BUTTON_SIZE = 16;
/** Distance between the count in the middle of a cell and the cell's edges. */
const COUNT_GAP = 3;

/**
 * State of the header between two calls of renderHeader. It is replaced as a whole, never changed
 * in place. The texts are undefined if the cell has none or if they don't fit.
 */
interface Header {
  readonly label?: OutputText | undefined;
  readonly count?: OutputText | undefined;
  /**
   * Height of the text line without padding. With 0, renderHeader doesn't limit the height of the
   * texts.
   */
  readonly height: number;
  /** Distance from the edge of the cell to its nodes. */
  readonly distanceToNodes: number;
  readonly isVertical: boolean;
  readonly isShown: boolean;
  /** False if the cell already shows a large count below the header. */
  readonly hasCount: boolean;
}

/**
 * Returns undefined if there is no icon for the button, so callers must be able to do without it.
 * The drawer uses it, too.
 */
export function createCloseButton(view: NBoxView, callback: () => void): IconButton | undefined {
  const { _resources = {}, translations } = view.getOptions();
  const icon =
    typeof _resources.close === 'string' ? ToolkitUtils.getIconStyle(view.getCtx(), _resources.close) : undefined;
  if (!icon) return undefined;
  const button = new IconButton(view.getCtx(), 'borderless', { style: icon, size: CLOSE_BUTTON_SIZE }, { callback });
  button.setAriaRole('button');
  button.setAriaProperty('label', translations?.labelCloseGroup);
  return button;
}

/** A cell of the grid, with its label and the area for its nodes. */
export class NBoxCell extends FocusablePart {
  /**
   * Read from the model once, in the constructor. The close button and the kind of container
   * depend on it, so a cell object stands for one state.
   */
  readonly isMaximized: boolean;
  readonly isMinimized: boolean;
  #size = new Rectangle();
  /**
   * In the coordinates of the cell, even if the cell is maximized; getChildArea does the
   * conversion.
   */
  #childArea = new Rectangle();
  #background: Rect | undefined;
  #body: Container | undefined;
  #header: Header = { height: 0, distanceToNodes: 0, isVertical: false, isShown: true, hasCount: false };
  #closeButton: IconButton | undefined;
  /** Number of nodes, shown instead of the nodes themselves. */
  #bodyCount: OutputText | undefined;

  constructor(
    view: NBoxView,
    readonly index: number,
    private readonly cell: NBoxCellOptions,
  ) {
    super(view);
    this.setId(`cell[${cell.row},${cell.column}]`);
    this.isMaximized = view.model.isMaximized(index);
    this.isMinimized = view.model.isMinimized(index);
  }

  /** `labelHeight` is the height of the tallest header, so that the nodes of all cells begin at the same height. */
  render(container: Container, { x, y, w, h }: Rectangle, labelHeight: number): void {
    const { cellGap, cellInnerPadding: padding, cellLabelGap } = this.view.getLayout();
    const {
      backgroundColor,
      maximizedBackgroundColor,
      borderRadius,
      _panelShadow: panelShadow,
    } = this.view.getStyles().cellDefaults ?? {};
    // Half of the gap is left free on each side. With a gap of 4, a cell of 100 is drawn 96 wide
    // and shifted by 2, so that neighbours are 4 apart.
    const [width, height] = [Math.max(0, w - cellGap), Math.max(0, h - cellGap)];
    this.#size = new Rectangle(0, 0, width, height);
    container.addChild(this);
    this.setTranslate(x + cellGap / 2, y + cellGap / 2);
    const background = new Rect(this.getCtx(), 0, 0, width, height);
    background.setPixelHinting(true);
    background.setCornerRadius(borderRadius, borderRadius);
    background.setFill(new SolidFill((this.isMaximized ? maximizedBackgroundColor : backgroundColor) ?? 'transparent'));
    // The options with the svg prefix take precedence, for the style as well as for the class
    // name.
    const style = toStyle(this.cell.svgStyle ?? this.cell.style);
    if (style) background.setCSSStyle(style);
    const name = this.cell.svgClassName ?? this.cell.className;
    if (name) background.setClassName(name);
    const shadow = toShadow(panelShadow);
    if (shadow) background.addDrawEffect(shadow);
    this.#background = background;
    this.addChild(background);
    // The header of a maximized cell has to be high enough for the close button: a label height of
    // 12 becomes 16.
    const textHeight = this.isMaximized ? Math.max(labelHeight, CLOSE_BUTTON_SIZE) : labelHeight;
    // A label height of 14, a padding of 6 and a label gap of 4 give 24. Without labels just the
    // padding remains.
    const headerSize = textHeight > 0 ? textHeight + padding + cellLabelGap : padding;
    const isVertical = this.#isLabelVertical(width, height);
    const { showCount } = this.view.getStyles().cellDefaults ?? {};
    const hasCount = (this.cell.showCount ?? showCount) === 'on';
    this.#header = { height: textHeight, distanceToNodes: headerSize, isVertical, isShown: true, hasCount };
    const getRemainingSize = (extent: number, taken: number) => Math.max(0, extent - taken);
    // A vertical header is a strip at the left, so its size is taken from the width instead of the
    // height. With a horizontal header of 24 and a padding of 6, a cell of 200 by 100 gets an area
    // of 188 by 70 at 6, 24. Sizes that would be negative become 0.
    this.#childArea = isVertical
      ? new Rectangle(
          headerSize,
          padding,
          getRemainingSize(width, headerSize + padding),
          getRemainingSize(height, 2 * padding),
        )
      : new Rectangle(
          padding,
          headerSize,
          getRemainingSize(width, 2 * padding),
          getRemainingSize(height, headerSize + padding),
        );
    // Must come before renderHeader, which leaves room for the button only if it already exists.
    if (this.isMaximized) this.#addCloseButton(textHeight);
    this.renderHeader();
    this.#createBody(width, height, headerSize);
    // Makes the nodes inside available to screen readers, too.
    this.setAriaRole('group');
    this.setAriaProperty('label', this.getAriaLabel());
    this.view.getEventManager().associate(this, this);
  }

  #createBody(width: number, height: number, headerSize: number): void {
    if (!this.isMaximized) {
      this.#body = new Container(this.getCtx());
      this.addChild(this.#body);
      return;
    }
    // Begins below the header, which therefore doesn't scroll with the nodes.
    const pane = this.view.createScroller(String(this.index), width, Math.max(0, height - headerSize));
    pane.setTranslate(0, headerSize);
    this.addChild(pane);
    this.#body = pane;
  }

  /** Beside a maximized column, a cell can be too narrow for a horizontal label. */
  #isLabelVertical(width: number, height: number): boolean {
    // Turns the label only if it gains space by that: in a minimized cell of 30 by 200, a label of
    // 80 is vertical, while one of 25 stays horizontal.
    const style = this.view.getStyles().cellDefaults?.labelStyle;
    return (
      this.isMinimized && height > width && TextUtils.getTextStringWidth(this.getCtx(), this.cell.label, style) > width
    );
  }

  /** Called again when other nodes are highlighted. */
  renderHeader(): void {
    // Separates the old texts from the layout, which is kept. They have to be removed first, or
    // each call would add another set on top.
    const { label: oldLabel, count: oldCount, ...header } = this.#header;
    for (const text of [oldLabel, oldCount]) text?.removeFromParent();
    this.#header = header;
    // Returning after the removal is what makes the texts disappear when the header is hidden.
    if (!header.isShown) return;
    const { height, isVertical, hasCount } = header;
    const { cellInnerPadding: padding } = this.view.getLayout();
    const { labelStyle, countLabelStyle } = this.view.getStyles().cellDefaults ?? {};
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    // The extent in which the texts run. All positions below are measured along it and are turned
    // or mirrored by #placeText at the end.
    const length = isVertical ? this.#size.h : this.#size.w;
    const label = this.cell.label ? createText(this.getCtx(), this.cell.label, labelStyle) : undefined;
    const count = hasCount ? createText(this.getCtx(), this.#getCountText(), countLabelStyle) : undefined;
    const closeButtonWidth = this.#closeButton ? CLOSE_BUTTON_SIZE + padding : 0;
    const countWidth = count ? count.getDimensions().w + padding : 0;
    // With a length of 200, a padding of 6 and a close button, 200 - 12 - 22 = 166 remain.
    const availableLength = length - 2 * padding - closeButtonWidth;
    // The label gives way to the count: with 166 available and a count of 20, the label gets 166 -
    // 26 = 140, while the count may use the full length.
    const isShown =
      label && TextUtils.fitText(label, availableLength - countWidth, height || Number.POSITIVE_INFINITY, this);
    const isCounted = count && TextUtils.fitText(count, availableLength, height || Number.POSITIVE_INFINITY, this);
    this.#header = { ...header, label: isShown ? label : undefined, count: isCounted ? count : undefined };
    const texts = [this.#header.label, this.#header.count].filter((text) => text !== undefined);
    const textsLength =
      texts.reduce((sum, text) => sum + text.getDimensions().w, 0) + padding * Math.max(0, texts.length - 1);
    const align = this.cell.labelHalign ?? 'start';
    // A label of 60 and a count of 20 take 86 with the padding between them. Of 166 available,
    // "center" starts them at 6 + 40 = 46, "end" at 6 + 80 = 86 and "start" at 6.
    let position =
      padding +
      (align === 'center' ? (availableLength - textsLength) / 2 : align === 'end' ? availableLength - textsLength : 0);
    for (const text of texts) {
      this.#placeText(text, position, padding + height / 2, isVertical, isRightToLeft);
      position += text.getDimensions().w + padding;
    }
  }

  #getCountText(): string {
    const { model } = this.view;
    // The second number is undefined if there is nothing to compare with. Then the count stands
    // alone, as it does in an empty cell; otherwise 3 highlighted nodes of 12 give "3/12".
    const [count, highlighted] = [model.getCount(this.index), model.getHighlightedCount(this.index)];
    const text = formatWhole(count);
    return highlighted === undefined || count === 0 ? text : `${formatWhole(highlighted)}/${text}`;
  }

  #placeText(text: OutputText, along: number, across: number, isVertical: boolean, isRightToLeft: boolean): void {
    if (isVertical) {
      // The rotation makes the text run upwards, so its position is measured from the bottom edge:
      // in a height of 200, a distance of 6 gives y = 194.
      text.setMatrix(
        text
          .getMatrix()
          .rotate(-Math.PI / 2)
          .translate(across, this.#size.h - along),
      );
      return;
    }
    // The right end becomes the anchor, so that the distance can be measured from the right edge.
    if (isRightToLeft) text.alignRight();
    text.setX(isRightToLeft ? this.#size.w - along : along).setY(across);
  }

  #addCloseButton(height: number): void {
    const { cellInnerPadding: padding } = this.view.getLayout();
    // The button is created for maximized cells, for which handleDoubleClick means restoring.
    const button = createCloseButton(this.view, () => this.handleDoubleClick());
    // Leaves #closeButton undefined, so renderHeader sets no space aside for it.
    if (!button) return;
    const x = Agent.isRightToLeft(this.getCtx()) ? padding : this.#size.w - padding - CLOSE_BUTTON_SIZE;
    // Centered in the header line: a height of 20 and a padding of 6 give y = 6 + 2 = 8.
    button.setTranslate(x, padding + (height - CLOSE_BUTTON_SIZE) / 2);
    this.#closeButton = button;
    this.addChild(button);
  }

  getCloseButton(): IconButton | undefined {
    return this.#closeButton;
  }

  getData(): NBoxCellOptions {
    return this.cell;
  }

  /** Returns the area for the nodes, in the coordinates of their container. */
  getChildArea(): Rectangle {
    const { x, y, w, h } = this.#childArea;
    // The scroller of a maximized cell already begins below the header, so the header must not be
    // counted again in y.
    return this.isMaximized ? new Rectangle(x, this.view.getLayout().gridGap, w, h) : new Rectangle(x, y, w, h);
  }

  getChildContainer(): Container {
    const body = this.#body;
    if (!body) throw new Error('The cell is not drawn');
    // In a scroller the nodes belong in the pane that moves, not in the scroller itself.
    return body instanceof SimpleScrollableContainer ? body.getScrollingPane() : body;
  }

  getScroller(): SimpleScrollableContainer | undefined {
    return this.#body instanceof SimpleScrollableContainer ? this.#body : undefined;
  }

  /** Shows the number of nodes instead of the nodes themselves. */
  renderCount(fontSize: string): void {
    // Cloned because the style belongs to the view and is read by other cells, which must not get
    // this font size.
    const style = this.view.getStyles().cellDefaults?.bodyCountLabelStyle?.clone();
    style?.setStyle('font-size', fontSize);
    const text = formatWhole(this.view.model.getCount(this.index));
    const count = createText(this.getCtx(), text, style, 'center');
    const { x, y, w, h } = this.getCountArea();
    // If the number doesn't fit, the header stays as it is and can still show its own count.
    if (!TextUtils.fitText(count, w, h, this, text.length)) return;
    count.setX(x + w / 2).setY(y + h / 2);
    this.#bodyCount = count;
    // Prevents the same number from appearing twice. The change takes effect through renderHeader,
    // which removes the small count.
    this.#header = { ...this.#header, hasCount: false };
    this.renderHeader();
  }

  getCountArea(): Rectangle {
    const { w, h } = this.#size;
    const withoutGaps = (extent: number) => Math.max(0, extent - 2 * COUNT_GAP);
    // Once the header is hidden, the count may use the cell up to a margin of 3: a cell of 60 by
    // 40 gives 54 by 34. hideHeader therefore has to be called before renderCount for the larger
    // area to count.
    return this.#header.isShown ? this.#childArea : new Rectangle(COUNT_GAP, COUNT_GAP, withoutGaps(w), withoutGaps(h));
  }

  /** Lets the count use the space of the header. */
  hideHeader(): void {
    this.#header = { ...this.#header, isShown: false };
    this.renderHeader();
  }

  getHeaderSize(): number {
    return this.#header.distanceToNodes;
  }

  override getBox(): Rectangle {
    return this.#size;
  }

  isDoubleClickable(): boolean {
    return this.view.getOptions().cellMaximize !== 'off';
  }

  /** Maximizes the cell, or restores it. */
  handleDoubleClick(): void {
    // Applies to the close button as well, because its callback calls this method.
    if (!this.isDoubleClickable()) return;
    const { row, column } = this.cell;
    // Null for both row and column restores the grid.
    const [maximizedRow, maximizedColumn] = this.isMaximized ? [null, null] : [row, column];
    this.view.changeOptions({ maximizedRow, maximizedColumn });
  }

  getAriaLabel(): string {
    const { rows, columns } = this.view.model;
    const { labelAndValue, labelSize } = this.view.getOptions().translations ?? {};
    const { row, column, label } = this.cell;
    const names = [rows.find(({ id }) => id === row)?.label, columns.find(({ id }) => id === column)?.label];
    const count = ResourceUtils.format(labelAndValue, [labelSize, formatWhole(this.view.model.getCount(this.index))]);
    // Without a label, the cell is named after its row and column, joined by a comma, and missing
    // names are left out. An empty label is kept, since ?? replaces only null and undefined.
    return Displayable.generateAriaLabel(label ?? names.filter(Boolean).join(', '), count ? [count] : []);
  }

  /**
   * This cell is already drawn in its final state. The method sets it back to the look of the old
   * cell and animates it from there.
   */
  animateUpdate(handler: DataAnimationHandler, old: NBoxCell): void {
    const background = this.#background;
    if (!background || !old.#background) return;
    // Both positions are taken on the stage, because the two cells can have different parents.
    // They must be read before moveFrom shifts this cell.
    const [start, end] = [old, this].map((cell) => cell.localToStage(new Point(0, 0)));
    if (!start || !end) return;
    // The way the cell travels. Old texts and buttons leave their cell, so they need it to keep
    // moving along with the new one.
    const offset = new Point(end.x - start.x, end.y - start.y);
    moveFrom(this, start, handler);
    const animation = new CustomAnimation(this.getCtx(), undefined, handler.getAnimDur());
    const animator = animation.getAnimator();
    const { w, h } = this.#size;
    // Only the background changes its size during the animation; the texts and the button are
    // moved on their own, so nothing is stretched.
    background.setWidth(old.#size.w).setHeight(old.#size.h);
    animator.addProp(Animator.TYPE_NUMBER, background, background.getWidth, background.setWidth, w);
    animator.addProp(Animator.TYPE_NUMBER, background, background.getHeight, background.setHeight, h);
    handler.add(animation, Phase.update);
    changeColor(this.view, background, old.#background, handler);
    const [header, oldHeader] = [this.#header, old.#header];
    // A text that changes between horizontal and vertical is faded over instead of being moved.
    const isRotated = header.isVertical !== oldHeader.isVertical;
    animateText(header.label, oldHeader.label, { offset, hasChanged: isRotated }, handler);
    const hasCountChanged = header.count?.getTextString() !== oldHeader.count?.getTextString();
    animateText(header.count, oldHeader.count, { offset, hasChanged: isRotated || hasCountChanged }, handler);
    const hasBodyCountChanged = this.#bodyCount?.getTextString() !== old.#bodyCount?.getTextString();
    animateText(this.#bodyCount, old.#bodyCount, { offset, hasChanged: hasBodyCountChanged }, handler);
    this.#animateCloseButton(old, offset, handler);
  }

  /** The button moves with the corner of the cell. */
  #animateCloseButton(old: NBoxCell, offset: Point, handler: DataAnimationHandler): void {
    const [button, oldButton] = [this.#closeButton, old.#closeButton];
    // The button is at the right edge, or at the left one in right-to-left layouts, where a change
    // of the width doesn't move it. If the cell grows from 100 to 300, the button starts 200
    // further left, at the old corner.
    const growth = Agent.isRightToLeft(this.getCtx()) ? 0 : this.#size.w - old.#size.w;
    if (button) {
      // Must be read before the button is shifted, since it is the target of the movement.
      const end = button.getMatrix();
      button.setTranslateX(end.tx - growth);
      moveTo(button, end, handler);
      if (!oldButton) fadeIn(button, handler, Phase.update);
    } else if (oldButton) fadeOutWithParent(oldButton, new Point(offset.x + growth, offset.y), handler);
  }
}

/**
 * Animates a text from the position of the old one. If the text has changed, the old one fades out and the new one
 * fades in.
 */
function animateText(
  text: OutputText | undefined,
  old: OutputText | undefined,
  { offset, hasChanged }: { readonly offset: Point; readonly hasChanged: boolean },
  handler: DataAnimationHandler,
): void {
  // The old text is also faded out if there is no new one.
  if (old && (!text || hasChanged)) fadeOutWithParent(old, offset, handler);
  if (!text) return;
  if (!old || hasChanged) {
    // A replacement appears in the phase after the update, when the old text is gone. A text
    // without a predecessor has nothing to wait for and appears during the update.
    fadeIn(text, handler, old ? Phase.insert : Phase.update);
    return;
  }
  const end = text.getMatrix();
  // The cell itself is moving, so just the difference within the cell matters. The matrix doesn't
  // include x and y, so their difference is added: from x = 50 to x = 80 the text starts shifted
  // by -30.
  text.setMatrix(old.getMatrix().translate(old.getX() - text.getX(), old.getY() - text.getY()));
  moveTo(text, end, handler);
}
