import { Dimension } from '../geom/dimension.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { clearFontCache, getFontBox, getTextWidth } from './fonts.ts';
import { ELLIPSIS, shorten } from './shorten.ts';
import type { TextNode } from './textNode.ts';

const [SMALLEST_FONT, LARGEST_FONT] = [8, 50];

function getTextStringWidth(context: Context, text: string | undefined, style?: CSSStyle): number {
  return text ? getTextWidth(context, text, style) : 0;
}

/** Returns the height of a line, regardless of the letters in it. */
function getTextStringHeight(context: Context, style?: CSSStyle): number {
  return getFontBox(context, style).height;
}

/** Returns the box of a text whose baseline is at y = 0. */
function getTextStringDimensions(context: Context, text: string | undefined, style?: CSSStyle): Rectangle {
  const { top, height } = getFontBox(context, style);
  return new Rectangle(0, top, getTextStringWidth(context, text, style), height);
}

function getMaxTextDimensions(texts: readonly (TextNode | undefined)[]): Dimension {
  const largest = new Dimension();
  for (const text of texts) {
    const { w, h } = text?.getDimensions() ?? largest;
    largest.w = Math.max(largest.w, w);
    largest.h = Math.max(largest.h, h);
  }
  return largest;
}

/** `styles` is one style for all texts, or a list with one for each text. */
function getMaxTextStringWidth(
  context: Context,
  texts: readonly (string | undefined)[],
  styles?: CSSStyle | readonly (CSSStyle | undefined)[],
): number {
  const styleOf = (index: number) => (styles instanceof CSSStyle ? styles : styles?.[index]);
  return Math.max(0, ...texts.map((text, index) => getTextStringWidth(context, text, styleOf(index))));
}

/**
 * Adds a text to a container if it fits: completely, or shortened to at least `minChars` characters and "…". Multiline
 * texts can break into lines. If the text doesn't fit, returns false, and removes the text from its parent unless
 * `isKeptOnFailure` is set.
 */
function fitText(
  text: TextNode,
  maxWidth: number,
  maxHeight: number,
  container: Container,
  minChars = 1,
  isKeptOnFailure = false,
): boolean {
  const isShown = text.__fitText?.(maxWidth, maxHeight, minChars) ?? fitLine(text, maxWidth, maxHeight, minChars);
  if (isShown) container.addChild(text);
  else if (!isKeptOnFailure) text.removeFromParent();
  return isShown;
}

function fitLine(text: TextNode, maxWidth: number, maxHeight: number, minChars: number): boolean {
  const [context, style, whole] = [text.getCtx(), text.getCSSStyle(), text.getTextString()];
  if (!text.hasBackground() && getTextStringHeight(context, style) > maxHeight) return false;
  // A background is wider than its text.
  const availableWidth = maxWidth - text.getDimensions().w + getTextStringWidth(context, whole, style);
  const shown = shorten(whole, minChars, (line) => getTextStringWidth(context, line, style) <= availableWidth);
  if (whole && !shown) return false;
  if (shown !== whole) text.setTextString(shown).setUntruncatedTextString(whole);
  return true;
}

/** Only for texts that are aligned to the top. */
function centerTextVertically(text: TextNode, y: number): void {
  text.setY(y - text.getDimensions().h / 2);
}

/** Returns the largest font size with which the text fits into the box, in whole pixels from "8px" to "50px". */
function getOptimalFontSize(context: Context, text: string, style: CSSStyle | undefined, { w, h }: Rectangle): string {
  const sizedStyle = style?.clone() ?? new CSSStyle();
  let [size, tooLarge] = [SMALLEST_FONT, LARGEST_FONT + 1];
  while (tooLarge - size > 1) {
    const middle = (size + tooLarge) >> 1;
    sizedStyle.setStyle(CSSStyle.FONT_SIZE, `${middle}px`);
    const box = getTextStringDimensions(context, text, sizedStyle);
    if (box.w <= w && box.h <= h) size = middle;
    else tooLarge = middle;
  }
  return `${size}px`;
}

/** Measures texts without a page layout, and fits them into the available space. */
export const TextUtils = {
  /** Free space on the left and right of a message, in pixels. */
  EMPTY_TEXT_BUFFER: 2,
  ELLIPSIS,
  getTextStringWidth,
  getTextStringHeight,
  getTextStringDimensions,
  getMaxTextDimensions,
  getMaxTextStringWidth,
  fitText,
  centerTextVertically,
  getOptimalFontSize,
  /** Call this when the page's fonts have changed. */
  clearCaches: clearFontCache,
} as const;
