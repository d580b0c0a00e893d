/*
 * Picks one of four text classes, depending on whether the text may take several lines and whether
 * its style has a background, then applies the style. Placing the text and fitting it to the
 * available space are left to the caller.
 */
import type { Context } from '../../plx/scene/context.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import { BackgroundMultilineText } from '../../plx/text/backgroundMultilineText.ts';
import { BackgroundOutputText } from '../../plx/text/backgroundOutputText.ts';
import { MultilineText } from '../../plx/text/multilineText.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import type { TextNode } from '../../plx/text/textNode.ts';

/** Creates a text with one or more lines, including a background if its style defines one. */
export function createText(context: Context, text: string, style: CSSStyle | undefined, maxLines: number): TextNode {
  // An undefined style counts as one without a background.
  const hasBackground = style?.hasBackgroundStyles() === true;
  // A limit of 1 or less gives a single-line text, which gets no line limit.
  if (maxLines > 1) {
    const node = hasBackground
      ? new BackgroundMultilineText(context, text, 0, 0, style)
      : new MultilineText(context, text);
    node.setCSSStyle(style);
    node.setMaxLines(maxLines);
    return node;
  }
  const node = hasBackground ? new BackgroundOutputText(context, text, 0, 0, style) : new OutputText(context, text);
  node.setCSSStyle(style);
  return node;
}
