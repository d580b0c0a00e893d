import type { Id } from '../component/contract.ts';
import { Point } from '../geom/point.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { IconStyle } from '../scene/classStyles.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { setAttribute, setAttributes } from '../scene/svgElements.ts';
import { Shape } from '../shapes/shape.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { Agent } from '../util/agent.ts';
import type { HorizontalAlignment, VerticalAlignment } from './alignment.ts';
import { getFontBox, getTextWidth } from './fonts.ts';
import { ELLIPSIS } from './shorten.ts';
import type { TextNode, TextValue } from './textNode.ts';

export interface TextIcon {
  /** From `ToolkitUtils.getIconStyle`. */
  readonly style: IconStyle;
  readonly size: number;
  /** Center of the icon. */
  readonly pos?: Point;
}

/** Values of "text-anchor" for left-to-right and right-to-left texts. "left" is the left edge in both. */
const anchors: Readonly<Record<HorizontalAlignment, readonly [string, string]>> = {
  left: ['start', 'end'],
  center: ['middle', 'middle'],
  right: ['end', 'start'],
};

const baselines: Readonly<Record<VerticalAlignment, string | undefined>> = {
  top: 'text-before-edge',
  middle: 'middle',
  central: 'central',
  bottom: 'text-after-edge',
  auto: undefined,
};

/** Fraction of the width to the left of x, or of the height above y. */
const alignmentFractions = { left: 0, top: 0, central: 0.4, center: 0.5, middle: 0.5, right: 1, bottom: 1 } as const;

/** One line of text. Its box is calculated from its font, so that layouts don't wait for the browser. */
export class OutputText extends Shape implements TextNode {
  static readonly ELLIPSIS = ELLIPSIS;
  static readonly H_ALIGN_LEFT = 'left';
  static readonly H_ALIGN_CENTER = 'center';
  static readonly H_ALIGN_RIGHT = 'right';
  static readonly V_ALIGN_TOP = 'top';
  static readonly V_ALIGN_MIDDLE = 'middle';
  static readonly V_ALIGN_CENTRAL = 'central';
  static readonly V_ALIGN_BOTTOM = 'bottom';
  static readonly V_ALIGN_AUTO = 'auto';

  #text = '';
  #wholeText: string | undefined;
  #x = 0;
  #y = 0;
  #horizontalAlignment: HorizontalAlignment = 'left';
  #verticalAlignment: VerticalAlignment = 'top';

  constructor(context: Context, text?: TextValue, x = 0, y = 0, id?: Id) {
    super(context, 'text', id);
    // Items have their own description, so screen readers don't need to read the texts in them.
    this._elem.setAttribute('aria-hidden', 'true');
    // A label can have another direction than the page, such as Arabic names in an English chart, or signed numbers in
    // an Arabic one.
    this._elem.setAttribute('unicode-bidi', 'plaintext');
    this.#writeAnchor();
    this.#writeBaseline();
    this.#writeText(text);
    this.#writeX(x);
    this.#writeY(y);
  }

  /** Creates an icon from a character of the icon font, rotated as its style sheet defines. */
  static createIcon(context: Context, { style, size, pos }: TextIcon): OutputText {
    const icon = new OutputText(context, style.character);
    icon.setClassName('kx-fwk-icon kx-plx-icon').setStyle({ fontSize: `${size}px` });
    icon.alignCenter();
    icon.alignCentral();
    const { x, y } = pos ?? new Point(size / 2, size / 2);
    icon.setMatrix(style.transform.translate(x, y));
    // Some icon fonts turn a name, such as "home", into an icon. Until the font has loaded, the name is as wide as the
    // icon.
    if ([...style.character].length > 1) {
      setAttributes(icon._elem, { textLength: size, lengthAdjust: 'spacingAndGlyphs' });
    }
    return icon;
  }

  getTextString(): string {
    return this.#text;
  }

  setTextString(text: TextValue): this {
    this.#writeText(text);
    return this;
  }

  isTruncated(): boolean {
    return this.#wholeText !== undefined;
  }

  getUntruncatedTextString(): string | undefined {
    return this.#wholeText;
  }

  /** `setTextString` doesn't change the untruncated text. */
  setUntruncatedTextString(text?: string): void {
    if (text !== this.#text) this.#wholeText = text || undefined;
  }

  getX(): number {
    return this.#x;
  }

  setX(x: number): this {
    if (x !== this.#x) this.#writeX(x);
    return this;
  }

  getY(): number {
    return this.#y;
  }

  setY(y: number): this {
    if (y !== this.#y) this.#writeY(y);
    return this;
  }

  setFontSize(size: number | string): void {
    const style = this.getCSSStyle()?.clone() ?? new CSSStyle();
    style.setFontSize(CSSStyle.FONT_SIZE, String(size), this.getCtx());
    this.setCSSStyle(style);
  }

  getHorizAlignment(): HorizontalAlignment {
    return this.#horizontalAlignment;
  }

  setHorizAlignment(alignment: HorizontalAlignment): void {
    if (alignment === this.#horizontalAlignment) return;
    this.#horizontalAlignment = alignment;
    this.#writeAnchor();
  }

  getVertAlignment(): VerticalAlignment {
    return this.#verticalAlignment;
  }

  setVertAlignment(alignment: VerticalAlignment): void {
    if (alignment === this.#verticalAlignment) return;
    this.#verticalAlignment = alignment;
    this.#writeBaseline();
    this.#writeY(this.#y);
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

  alignAuto(): void {
    this.setVertAlignment('auto');
  }

  /**
   * Sets font and color. Without a family, size or weight in the style, the text uses that of the drawing. Other
   * missing properties don't change.
   */
  override setCSSStyle(style?: CSSStyle): void {
    if (!style) return;
    super.setCSSStyle(style);
    const context = this.getCtx();
    const family = style.getStyle(CSSStyle.FONT_FAMILY);
    const [color, cursor] = [style.getStyle(CSSStyle.COLOR), style.getStyle('cursor')];
    if (color) this.setSolidFill(color);
    if (cursor) this.setCursor(cursor);
    const isOtherFamily = family && !context.isDefaultFontFamily(family);
    setAttribute(this._elem, 'font-family', isOtherFamily ? family : undefined);
    setAttribute(this._elem, 'font-size', style.getStyle(CSSStyle.FONT_SIZE), context.getDefaultFontSize());
    setAttribute(this._elem, 'font-weight', style.getStyle(CSSStyle.FONT_WEIGHT), context.getDefaultFontWeight());
    for (const name of [CSSStyle.FONT_STYLE, CSSStyle.TEXT_DECORATION]) {
      const value = style.getStyle(name);
      if (value) this._elem.setAttribute(name, value);
    }
    this.#writeY(this.#y);
  }

  override getDimensions(target?: Displayable): Rectangle {
    const [context, style] = [this.getCtx(), this.getCSSStyle()];
    const width = getTextWidth(context, this.#text, style);
    const { top, height } = getFontBox(context, style);
    const heightAboveY =
      this.#verticalAlignment === 'auto' ? -top : height * alignmentFractions[this.#verticalAlignment];
    const box = new Rectangle(
      this.#x - width * alignmentFractions[this.#horizontalAlignment],
      this.#y - heightAboveY,
      width,
      height,
    );
    return this.ConvertCoordSpaceRect(box, target);
  }

  /** A line is always as high as its font, regardless of the letters in it. */
  override GetSvgDimensions(): Rectangle | undefined {
    const box = super.GetSvgDimensions();
    return box && new Rectangle(box.x, box.y, box.w, getFontBox(this.getCtx(), this.getCSSStyle()).height);
  }

  override copyShape(): OutputText {
    const copy = new OutputText(this.getCtx(), this.#text, this.#x, this.#y);
    copy.setCSSStyle(this.getCSSStyle());
    copy.setHorizAlignment(this.#horizontalAlignment);
    copy.setVertAlignment(this.#verticalAlignment);
    return copy;
  }

  /** "hidden" is written immediately by default, while other ARIA attributes can be deferred. */
  override setAriaProperty(name: string, value: unknown, isImmediate = name === 'hidden'): void {
    super.setAriaProperty(name, value, isImmediate);
  }

  isMultiline(): boolean {
    return false;
  }

  hasBackground(): boolean {
    return false;
  }

  // Texts have no border that could show these states.
  override setSelected(): void {}
  override showHoverEffect(): void {}
  override hideHoverEffect(): void {}
  override UpdateSelectionEffect(): void {}

  #writeText(text: TextValue): void {
    const next = String(text ?? '').trim();
    if (next === this.#text) return;
    this.#text = next;
    this._elem.textContent = next;
  }

  #writeX(x: number): void {
    this.#x = x;
    setAttribute(this._elem, 'x', x, 0);
  }

  #writeY(y: number): void {
    this.#y = y;
    setAttribute(this._elem, 'y', y + this.#getBaselineOffset(), 0);
  }

  /** Safari doesn't support "text-after-edge", so the text is moved instead. */
  #getBaselineOffset(): number {
    if (this.#verticalAlignment !== 'bottom' || Agent.browser !== 'safari') return 0;
    const { top, height } = getFontBox(this.getCtx(), this.getCSSStyle());
    return -top - height;
  }

  #writeAnchor(): void {
    const [leftToRight, rightToLeft] = anchors[this.#horizontalAlignment];
    setAttribute(this._elem, 'text-anchor', Agent.isRightToLeft(this.getCtx()) ? rightToLeft : leftToRight, 'start');
  }

  #writeBaseline(): void {
    const isMoved = this.#verticalAlignment === 'bottom' && Agent.browser === 'safari';
    setAttribute(this._elem, 'dominant-baseline', isMoved ? undefined : baselines[this.#verticalAlignment]);
  }
}
