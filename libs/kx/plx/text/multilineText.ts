/*
 * Stacks single-line texts in a group, so that one string can be shown as several lines in a box.
 * The whole string is stored apart from the lines. Setting, wrapping and fitting the text all end
 * in `#show`, which rebuilds the lines from the first one and notes whether text was cut.
 * `#getRules` turns the box, the font and the maximum number of lines into tests for the line
 * breaker. New lines are only stacked downwards from the first one, so `#placeLines` has to run
 * afterwards to arrange them around y.
 */
import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { CSSStyle } from '../style/cssStyle.ts';
import type { HorizontalAlignment, VerticalAlignment } from './alignment.ts';
import { type BrokenText, breakWords, keepLines, type LineRules } from './breakLines.ts';
import { getFontBox, getTextWidth } from './fonts.ts';
import { OutputText } from './outputText.ts';
import { shorten } from './shorten.ts';
import type { TextNode, TextValue } from './textNode.ts';

/** How far the first line moves up from y, as a fraction of the height of all lines below it. */
const alignmentFractions = { top: 0, middle: 0.5, central: 0.5, bottom: 1 } as const;

/**
 * A text that breaks into lines when it's fitted into a box. Until then, it has one line, or the line breaks of its
 * string.
 */
export class MultilineText extends Container implements TextNode {
  static readonly H_ALIGN_LEFT = 'left';
  static readonly H_ALIGN_CENTER = 'center';
  static readonly H_ALIGN_RIGHT = 'right';
  static readonly V_ALIGN_TOP = 'top';
  static readonly V_ALIGN_MIDDLE = 'middle';
  static readonly V_ALIGN_CENTRAL = 'central';
  static readonly V_ALIGN_BOTTOM = 'bottom';

  readonly #keepsLines: boolean;
  /**
   * Stays the same object as long as the text exists. `#show` copies it for each further line, so
   * its x, style and alignment decide those of the others.
   */
  readonly #firstLine: OutputText;
  #lines: readonly OutputText[];
  #text = '';
  #isTruncated = false;
  #isWrapEnabled = true;
  #maxLines = Number.POSITIVE_INFINITY;
  /**
   * The y that was set. With several lines, the first line's own y differs from it unless the text
   * is aligned to the top, so it can't be read back from there.
   */
  #y: number;
  #horizontalAlignment: HorizontalAlignment | undefined;
  #verticalAlignment: keyof typeof alignmentFractions | undefined;

  constructor(context: Context, text?: TextValue, x = 0, y = 0, id?: Id, preserveNewLine = false) {
    super(context, 'g', id);
    this.#keepsLines = preserveNewLine;
    this.#firstLine = new OutputText(context, '', x, y);
    this.#lines = [this.#firstLine];
    this.#y = y;
    this.addChild(this.#firstLine);
    // Comes last, as it needs the first line, the list of lines and the choice to keep line
    // breaks.
    this.#writeText(text);
  }

  /** Returns the whole text, even if only its start is shown. */
  getTextString(): string {
    return this.#text;
  }

  /**
   * Undoes earlier wrapping and truncation, so the text has to be fitted again.
   */
  setTextString(text: TextValue): this {
    this.#writeText(text);
    return this;
  }

  isTruncated(): boolean {
    return this.#isTruncated;
  }

  getUntruncatedTextString(): string | undefined {
    return this.#isTruncated ? this.#text : undefined;
  }

  /** Does nothing: multiline texts always store the whole text. */
  setUntruncatedTextString(): void {}

  getX(): number {
    return this.#firstLine.getX();
  }

  setX(x: number): this {
    for (const line of this.#lines) line.setX(x);
    return this;
  }

  /** Returns the y of the first line. It's above the y that was set, unless the text is aligned to the top. */
  getY(): number {
    return this.#firstLine.getY();
  }

  setY(y: number): this {
    this.#y = y;
    this.#placeLines();
    return this;
  }

  getYAlignCoord(): number {
    return this.#y;
  }

  getMaxLines(): number {
    return this.#maxLines;
  }

  /**
   * Ignores zero, negative counts and NaN. The limit takes effect when the text is next wrapped or
   * fitted, not on the lines already shown.
   */
  setMaxLines(count: number): void {
    if (count > 0) this.#maxLines = count;
  }

  getLineCount(): number {
    return this.#lines.length;
  }

  getLineHeight(): number {
    return getFontBox(this.getCtx(), this.getCSSStyle()).height;
  }

  getTextLines(): readonly OutputText[] {
    return this.#lines;
  }

  isWrapEnabled(): boolean {
    return this.#isWrapEnabled;
  }

  setWrapEnabled(isEnabled: boolean): void {
    // Puts the whole text back on one line at once. Enabling, in contrast, changes nothing until
    // the text is next fitted.
    if (!isEnabled) this.#show([this.#text]);
    this.#isWrapEnabled = isEnabled;
  }

  getHorizAlignment(): HorizontalAlignment | undefined {
    return this.#horizontalAlignment;
  }

  setHorizAlignment(alignment: HorizontalAlignment): void {
    if (alignment === this.#horizontalAlignment) return;
    this.#horizontalAlignment = alignment;
    for (const line of this.#lines) line.setHorizAlignment(alignment);
  }

  getVertAlignment(): VerticalAlignment | undefined {
    return this.#verticalAlignment;
  }

  /**
   * "auto" has no entry in `alignmentFractions`, so it leaves the alignment as it was. Other
   * values move the lines and also align each line to its own y. Both are needed: with "bottom",
   * the last line gets the y that was set and stands above it, so the whole block does.
   */
  setVertAlignment(alignment: VerticalAlignment): void {
    if (alignment === 'auto' || alignment === this.#verticalAlignment) return;
    this.#verticalAlignment = alignment;
    this.#placeLines();
    for (const line of this.#lines) line.setVertAlignment(alignment);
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
    if (!style) return;
    // Line height and the widths for wrapping are calculated from the group's style, while each
    // line needs the style for its drawing and its box, so both must get it.
    super.setCSSStyle(style);
    for (const line of this.#lines) line.setCSSStyle(style);
  }

  copyShape(): MultilineText {
    const copy = new MultilineText(this.getCtx(), this.#text, this.getX(), this.getY());
    copy.setCSSStyle(this.getCSSStyle());
    copy.setMaxLines(this.#maxLines);
    if (this.#horizontalAlignment) copy.setHorizAlignment(this.#horizontalAlignment);
    return copy;
  }

  override getDimensions(target?: Displayable): Rectangle {
    const boxes = this.#lines.map((line) => line.getDimensions());
    // The lines share an x but not a width. Centered at 100 with widths of 40 and 60, they start
    // at 80 and 70, so the box starts at 70 and is 60 wide.
    const box = new Rectangle(
      Math.min(...boxes.map(({ x }) => x)),
      Math.min(...boxes.map(({ y }) => y)),
      Math.max(...boxes.map(({ w }) => w)),
      boxes.reduce((height, { h }) => height + h, 0),
    );
    return this.ConvertCoordSpaceRect(box, target);
  }

  /**
   * Breaks the text into lines, which start at the first line's position. To arrange them around y, call `setY` or
   * change the alignment. Returns false if nothing can be shown or, with `failOnCutWord`, if a word is wider than a
   * line. The text is then empty or, with `failOnCutWord`, on one line.
   */
  wrapText(maxWidth: number, maxHeight: number, minChars = 1, failOnCutWord = false): boolean {
    const rules = this.#getRules(maxWidth, maxHeight, minChars);
    // Words may be cut unless `failOnCutWord` is set. If line breaks are kept, that flag only
    // decides what is shown after a failure.
    const broken = this.#keepsLines ? keepLines(this.#text, rules) : breakWords(this.#text, rules, !failOnCutWord);
    this.#show(broken?.lines ?? [failOnCutWord ? this.#text : ''], broken?.isTruncated);
    return !!broken;
  }

  __fitText(maxWidth: number, maxHeight: number, minChars: number): boolean {
    const rules = this.#getRules(maxWidth, maxHeight, minChars);
    // Room for one line is checked first, because fitting without wrapping only looks at the
    // width.
    const isShown = rules.hasRoomFor(1) && this.#fitLines(maxWidth, maxHeight, rules);
    // A failed attempt can leave an empty line, so the whole text is put back, marked as not
    // truncated.
    if (!isShown) this.#show([this.#text]);
    return isShown;
  }

  isMultiline(): boolean {
    return true;
  }

  hasBackground(): boolean {
    return false;
  }

  #fitLines(maxWidth: number, maxHeight: number, { fits, minChars }: LineRules): boolean {
    if (this.#isWrapEnabled || this.#keepsLines) return this.wrapText(maxWidth, maxHeight, minChars);
    // Lines trim their strings, so spaces at the ends must not count as cut text.
    const whole = this.#text.trim();
    const shown = shorten(whole, minChars, fits);
    this.#show([shown], shown !== whole);
    // `shorten` returns an empty string if too few characters fit. That's a failure, unless there
    // was nothing to show.
    return shown !== '' || whole === '';
  }

  #getRules(maxWidth: number, maxHeight: number, minChars: number): LineRules {
    const [context, style, lineHeight] = [this.getCtx(), this.getCSSStyle(), this.getLineHeight()];
    return {
      fits: (line) => getTextWidth(context, line, style) <= maxWidth,
      minChars,
      // With a line height of 12 and a `maxHeight` of 30, two lines have room (24) but three don't
      // (36).
      hasRoomFor: (lines) => lines <= this.#maxLines && lines * lineHeight <= maxHeight,
    };
  }

  #writeText(text: TextValue): void {
    this.#text = String(text ?? '');
    // These rules accept any width and any number of lines, so only the breaks in the string
    // itself split it.
    const whole: BrokenText | undefined = this.#keepsLines
      ? keepLines(this.#text, { fits: () => true, minChars: 1, hasRoomFor: () => true })
      : undefined;
    this.#show(whole?.lines ?? [this.#text]);
  }

  #show(texts: readonly string[], isTruncated = false): void {
    const [first = '', ...others] = texts;
    this.#isTruncated = isTruncated;
    this.#firstLine.setTextString(first);
    for (const line of this.#lines.slice(1)) {
      this.removeChild(line);
      line.destroy();
    }
    const lineHeight = others.length > 0 ? this.getLineHeight() : 0;
    const below = others.map((text, index) => {
      const line = this.#firstLine.copyShape();
      // Counts from the first line's current y, not from `#y`: if that is 50 and the line height
      // 12, the next lines are at 62 and 74.
      line.setTextString(text).setY(this.getY() + lineHeight * (index + 1));
      this.addChild(line);
      return line;
    });
    this.#lines = [this.#firstLine, ...below];
  }

  #placeLines(): void {
    const lineHeight = this.#lines.length > 1 ? this.getLineHeight() : 0;
    // For three lines of height 10 and a y of 50, "middle" gives 0.5 * 2 = 1 line above y, so they
    // are at 40, 50 and 60. "bottom" gives 2, so they are at 30, 40 and 50.
    const linesAboveY = alignmentFractions[this.#verticalAlignment ?? 'top'] * (this.#lines.length - 1);
    this.#lines.forEach((line, index) => {
      line.setY(this.#y + lineHeight * (index - linesAboveY));
    });
  }
}
