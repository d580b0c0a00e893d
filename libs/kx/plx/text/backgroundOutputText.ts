/*
 * Puts a single line of text on the background of the base class, and lets callers change its font
 * size without a new style of their own.
 */
import type { Id } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { BackgroundText } from './backgroundText.ts';
import { OutputText } from './outputText.ts';
import type { TextValue } from './textNode.ts';

/** One line of text on a background. */
export class BackgroundOutputText extends BackgroundText<OutputText> {
  constructor(context: Context, text?: TextValue, x = 0, y = 0, style?: CSSStyle, id?: Id) {
    super(new OutputText(context, text, x, y), style, id);
  }

  setFontSize(size: number | string): void {
    // Changes a copy and sets it as a whole, so that the text, the background and its position are
    // all updated.
    const style = this.getCSSStyle()?.clone() ?? new CSSStyle();
    style.setFontSize(CSSStyle.FONT_SIZE, String(size), this.getCtx());
    this.setCSSStyle(style);
  }

  alignAuto(): void {
    this.setVertAlignment('auto');
  }

  override isMultiline(): boolean {
    return false;
  }

  /**
   * With a single line, the height of the text is the height of the line.
   */
  protected override getHeightOfLine(): number {
    return this.TextInstance.getDimensions().h;
  }
}
