/*
 * Combines a text that can wrap with the background of the base class. Questions about lines go
 * straight to the inner text, while methods that can change its size also realign the background
 * afterwards. The line height is passed to the base class, which derives the padding from it.
 */
import type { Id } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import type { CSSStyle } from '../style/cssStyle.ts';
import { BackgroundText } from './backgroundText.ts';
import { MultilineText } from './multilineText.ts';
import type { OutputText } from './outputText.ts';
import type { TextValue } from './textNode.ts';

/** A text that can break into lines, on a background. */
export class BackgroundMultilineText extends BackgroundText<MultilineText> {
  constructor(context: Context, text?: TextValue, x = 0, y = 0, style?: CSSStyle, id?: Id, preserveNewLine = false) {
    // The inner text gets no style here. The base class applies the style to the text and the
    // background together, after it may have added a text color.
    super(new MultilineText(context, text, x, y, undefined, preserveNewLine), style, id);
  }

  getYAlignCoord(): number {
    return this.TextInstance.getYAlignCoord();
  }

  getMaxLines(): number {
    return this.TextInstance.getMaxLines();
  }

  setMaxLines(count: number): void {
    this.TextInstance.setMaxLines(count);
  }

  getLineCount(): number {
    return this.TextInstance.getLineCount();
  }

  getLineHeight(): number {
    return this.TextInstance.getLineHeight();
  }

  getTextLines(): readonly OutputText[] {
    return this.TextInstance.getTextLines();
  }

  isWrapEnabled(): boolean {
    return this.TextInstance.isWrapEnabled();
  }

  setWrapEnabled(isEnabled: boolean): void {
    this.TextInstance.setWrapEnabled(isEnabled);
    this.realign();
  }

  /** See `MultilineText`. `maxWidth` doesn't include the padding. */
  wrapText(maxWidth: number, maxHeight: number, minChars = 1, failOnCutWord = false): boolean {
    // The text must wrap first, because realigning measures the box that results from it. The
    // result of wrapping is kept and returned unchanged.
    const isShown = this.TextInstance.wrapText(maxWidth, maxHeight, minChars, failOnCutWord);
    this.realign();
    return isShown;
  }

  __fitText(maxWidth: number, maxHeight: number, minChars: number): boolean {
    const isShown = this.TextInstance.__fitText(maxWidth, maxHeight, minChars);
    this.realign();
    return isShown;
  }

  override isMultiline(): boolean {
    return true;
  }

  /**
   * Uses one line instead of the whole text, so the padding doesn't grow with the number of lines.
   * A line height of 20 gives a padding of 3 on each side.
   */
  protected override getHeightOfLine(): number {
    return this.TextInstance.getLineHeight();
  }
}
