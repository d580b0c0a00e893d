/*
 * Draws a text in a group, with an optional rectangle behind it for the background color and
 * border. The inner text holds the content, position and alignment, and the group passes calls on
 * to it. Whatever changes the text's box must be followed by `realign`, which measures the text,
 * adds the padding and moves the rectangle. A style goes to the group and the text first, then to
 * the rectangle, which is created when a style first needs it.
 */
import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Container } from '../scene/container.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Rect } from '../shapes/rect.ts';
import { ColorUtils } from '../style/colorUtils.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { Agent } from '../util/agent.ts';
import type { HorizontalAlignment, VerticalAlignment } from './alignment.ts';
import type { TextNode, TextValue } from './textNode.ts';

/**
 * The style properties that go to the rectangle. Its fill is set separately.
 */
const BORDERS = [CSSStyle.BORDER_COLOR, CSSStyle.BORDER_WIDTH, CSSStyle.BORDER_RADIUS];

/**
 * Base class of texts on a background, with one or more lines. The style can define a background color and a border.
 */
export abstract class BackgroundText<Text extends TextNode> extends Container implements TextNode {
  /** Padding on the left and right, as a fraction of the line height. */
  static readonly _PADDING = 0.15;

  protected readonly TextInstance: Text;
  /**
   * Undefined until a style with a background or border is applied. Without it, realigning has no
   * effect.
   */
  #background: Rect | undefined;

  constructor(text: Text, style?: CSSStyle, id?: Id) {
    super(text.getCtx(), 'g', id);
    this.TextInstance = text;
    this.addChild(text);
    // Must come after `TextInstance` is set. It can call `getHeightOfLine` before the constructor
    // of the subclass has finished, so that method can't rely on fields of the subclass.
    this.#applyStyle(style);
  }

  abstract isMultiline(): boolean;
  /**
   * The base for the padding and for the offset of centrally aligned texts. It is the height of
   * one line, even if the text has several.
   */
  protected abstract getHeightOfLine(): number;

  getTextString(): string {
    return this.TextInstance.getTextString();
  }

  setTextString(text: TextValue): this {
    this.TextInstance.setTextString(text);
    return this.realign();
  }

  isTruncated(): boolean {
    return this.TextInstance.isTruncated();
  }

  getUntruncatedTextString(): string | undefined {
    return this.TextInstance.getUntruncatedTextString();
  }

  setUntruncatedTextString(text?: string): void {
    this.TextInstance.setUntruncatedTextString(text);
  }

  /**
   * The position belongs to the text, not to the corner of the background, which starts further
   * left by the padding.
   */
  getX(): number {
    return this.TextInstance.getX();
  }

  setX(x: number): this {
    this.TextInstance.setX(x);
    return this.realign();
  }

  getY(): number {
    return this.TextInstance.getY();
  }

  setY(y: number): this {
    this.TextInstance.setY(y);
    return this.realign();
  }

  getHorizAlignment(): HorizontalAlignment | undefined {
    return this.TextInstance.getHorizAlignment();
  }

  setHorizAlignment(alignment: HorizontalAlignment): void {
    this.TextInstance.setHorizAlignment(alignment);
    this.realign();
  }

  getVertAlignment(): VerticalAlignment | undefined {
    return this.TextInstance.getVertAlignment();
  }

  setVertAlignment(alignment: VerticalAlignment): void {
    this.TextInstance.setVertAlignment(alignment);
    this.realign();
  }

  alignLeft(): void {
    this.setHorizAlignment('left');
  }

  alignCenter(): void {
    this.setHorizAlignment('center');
  }

  alignRight(): void {
    this.setHorizAlignment('right');
  }

  alignTop(): void {
    this.setVertAlignment('top');
  }

  alignMiddle(): void {
    this.setVertAlignment('middle');
  }

  alignCentral(): void {
    this.setVertAlignment('central');
  }

  alignBottom(): void {
    this.setVertAlignment('bottom');
  }

  override setCSSStyle(style?: CSSStyle): void {
    this.#applyStyle(style);
  }

  /**
   * The box without padding, unlike `getDimensions`.
   */
  getTextDimensions(target?: Displayable): Rectangle {
    return this.TextInstance.getDimensions(target);
  }

  /** Returns the box of the text, including its padding. */
  override getDimensions(target?: Displayable): Rectangle {
    const { x, y, w, h } = this.TextInstance.getDimensions();
    // With a line height of 20, the padding is 3. A text at x = 100 with a width of 50 then has a
    // box from 97 with a width of 56. The height stays the same.
    const padding = BackgroundText._PADDING * this.getHeightOfLine();
    return this.ConvertCoordSpaceRect(new Rectangle(x - padding, y, w + 2 * padding, h), target);
  }

  override getDimensionsWithStroke(): Rectangle {
    return this.GetDimensionsWithStroke();
  }

  override GetDimensionsWithStroke(target?: Displayable): Rectangle {
    const { x, y, w, h } = this.getDimensions();
    const width = this.getCSSStyle()?.getBorderWidth() ?? 0;
    // A stroke is centered on the edge, so half of it lies outside. A border of 2 moves each side
    // out by 1.
    const box = new Rectangle(x - width / 2, y - width / 2, w + width, h + width);
    return this.ConvertCoordSpaceRect(box, target);
  }

  /**
   * Comes from the inner text alone, so the group and its rectangle aren't part of it.
   */
  copyShape(): TextNode {
    return this.TextInstance.copyShape();
  }

  override includeChildSubtree(): boolean {
    return false;
  }

  hasBackground(): boolean {
    return true;
  }

  /** Adapts the background to a new size or position of the text. */
  protected realign(): this {
    const { x, y, w, h } = this.getDimensions();
    // Only the rectangle moves up by the offset. `getDimensions` still returns the calculated box.
    this.#background?.setRect(x, y - this.#getTextOffset(), w, h);
    return this;
  }

  /** Returns how far above its calculated box the browser draws a text. */
  #getTextOffset(): number {
    const alignment = this.getVertAlignment();
    // With a line height of 20, the rectangle moves up by 2.
    if (alignment === 'central') return 0.1 * this.getHeightOfLine();
    const fontSize = CSSStyle.toNumber(this.getCSSStyle()?.getFontSize());
    // Only Blink needs the shift for "middle". A font size of 25 gives 3 pixels.
    return alignment === 'middle' && Agent.engine === 'blink' ? 0.12 * fontSize : 0;
  }

  #applyStyle(newStyle?: CSSStyle): void {
    if (!newStyle) return;
    // The text color may be added below, which must not change the style of the caller.
    const style = newStyle.clone();
    const color = style.getStyle(CSSStyle.BACKGROUND_COLOR);
    // Without its own color, the text needs one that contrasts with the background.
    if (color && !style.getStyle(CSSStyle.COLOR)) {
      style.setStyle(CSSStyle.COLOR, ColorUtils.getContrastingTextColor(color));
    }
    // Calls the base class directly, since the override in this class would call this method
    // again.
    super.setCSSStyle(style);
    this.TextInstance.setCSSStyle(style);
    // An existing rectangle is painted even if the new style has no background, so that it loses
    // its previous color.
    if (this.#background || style.hasBackgroundStyles()) this.#paint(style);
    this.realign();
  }

  #paint(style: CSSStyle): void {
    if (!this.#background) {
      this.#background = new Rect(this.getCtx());
      this.#background.setMouseEnabled(false);
      // SVG draws later siblings on top, so the rectangle has to come before the text.
      this.addChildAt(this.#background, 0);
    }
    const color = style.getStyle(CSSStyle.BACKGROUND_COLOR);
    // Without a color, the rectangle still exists, because it may have to show a border.
    if (color) this.#background.setSolidFill(color);
    else this.#background.setInvisibleFill();
    if (!BORDERS.some((name) => style.getStyle(name))) return;
    // Copies just the border properties, so that text properties such as the font don't reach the
    // rectangle.
    const border = new CSSStyle();
    for (const name of BORDERS) border.setStyle(name, style.getStyle(name));
    this.#background.setCSSStyle(border);
  }
}
