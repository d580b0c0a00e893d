import { Dimension } from '../geom/dimension.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { forgetFonts, getFontBox, getTextWidth } from './fonts.ts';
import { ELLIPSIS, shorten } from './shorten.ts';
import type { TextNode } from './textNode.ts';

const [SMALLEST_FONT, LARGEST_FONT] = [8, 50];

function getTextStringWidth(context: Context, text: string | undefined, style?: CSSStyle): number {
  return text ? getTextWidth(context, text, style) : 0;
}

/** Of one line, whatever letters it holds. */
function getTextStringHeight(context: Context, style?: CSSStyle): number {
  return getFontBox(context, style).height;
}

/** Around a text whose letters stand on the line y = 0. */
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

/** With one style for all, or with that of each text. */
function getMaxTextStringWidth(
  context: Context,
  texts: readonly (string | undefined)[],
  styles?: CSSStyle | readonly (CSSStyle | undefined)[],
): number {
  const styleOf = (index: number) => (styles instanceof CSSStyle ? styles : styles?.[index]);
  return Math.max(0, ...texts.map((text, index) => getTextStringWidth(context, text, styleOf(index))));
}

/**
 * Puts a text into a container where it fits: whole, or cut with "…" behind at least `minChars` characters; a text that can have
 * several lines breaks. Otherwise answers false, and the text is out of the container unless it is to be kept.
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
  const room = maxWidth - text.getDimensions().w + getTextStringWidth(context, whole, style);
  const shown = shorten(whole, minChars, (line) => getTextStringWidth(context, line, style) <= room);
  if (whole && !shown) return false;
  if (shown !== whole) text.setTextString(shown).setUntruncatedTextString(whole);
  return true;
}

/** For a text that hangs from its y. */
function centerTextVertically(text: TextNode, y: number): void {
  text.setY(y - text.getDimensions().h / 2);
}

/** The largest size, in whole pixels, with which the text fits into the box: from "8px" to "50px". */
function getOptimalFontSize(context: Context, text: string, style: CSSStyle | undefined, { w, h }: Rectangle): string {
  const sized = style?.clone() ?? new CSSStyle();
  let [size, tooLarge] = [SMALLEST_FONT, LARGEST_FONT + 1];
  while (tooLarge - size > 1) {
    const middle = (size + tooLarge) >> 1;
    sized.setStyle(CSSStyle.FONT_SIZE, `${middle}px`);
    const box = getTextStringDimensions(context, text, sized);
    if (box.w <= w && box.h <= h) size = middle;
    else tooLarge = middle;
  }
  return `${size}px`;
}

/** Measures texts without a layout of the page, and fits them into the room that a drawing has for them. */
export const TextUtils = {
  /** What a message keeps free on its left and on its right. */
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
  /** For a page whose fonts have changed. */
  clearCaches: forgetFonts,
} as const;
