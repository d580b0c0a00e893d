import type { Context } from '../scene/context.ts';
import { createWith } from '../scene/svgElements.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { Cache } from '../util/cache.ts';

/** Vertical extent of a font, relative to the baseline. Positions above the baseline are negative. */
export interface FontBox {
  readonly top: number;
  readonly height: number;
}

interface Font extends FontBox {
  readonly css: string;
  readonly widths: Cache<string, number>;
}

/** Shared by all drawings, because charts on a page usually have the same fonts, and many of the same labels. */
let fonts = new Cache<string, Font>(200);
let plainCanvas: CanvasRenderingContext2D | undefined;
/** Canvases inside the elements of drawings. They are removed with the element. */
const canvasesInPage = new WeakMap<Context, CanvasRenderingContext2D>();

function createCanvas(): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas').getContext('2d');
  if (!canvas) throw new Error('This browser cannot measure texts');
  // Otherwise, the browser may measure without kerning, but draw with it.
  canvas.fontKerning = 'normal';
  return canvas;
}

/** A canvas uses "font-variant-numeric" only if its element has this style and is in the page. */
function getCanvas(context: Context): CanvasRenderingContext2D {
  const variant = context.fontVariantNumeric ?? 'normal';
  if (variant === 'normal') {
    plainCanvas ??= createCanvas();
    return plainCanvas;
  }
  const cached = canvasesInPage.get(context);
  if (cached?.canvas.isConnected && cached.canvas.style.fontVariantNumeric === variant) return cached;
  cached?.canvas.remove();
  const canvas = createCanvas();
  Object.assign(canvas.canvas.style, { display: 'none', fontVariantNumeric: variant });
  context.getContainer().append(canvas.canvas);
  canvasesInPage.set(context, canvas);
  return canvas;
}

/** Returns the font as the drawing uses it, with custom properties and relative sizes resolved. */
function readFont(context: Context, style?: CSSStyle): string {
  const names = CSSStyle.getTextMeasurementProperties();
  const probe = createWith('text', Object.fromEntries(names.map((name) => [name, style?.getStyle(name)])));
  context.getStage().getElem().append(probe);
  const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(probe);
  probe.remove();
  const [size, family] = [fontSize || context.getDefaultFontSize(), fontFamily || context.getDefaultFontFamily()];
  return `${fontStyle} ${fontWeight} ${size} ${family}`;
}

function getFont(context: Context, style?: CSSStyle): Font {
  const { letterSpacing = '', wordSpacing = '', fontVariantNumeric = '', rootFontSize = '' } = context;
  const contextKey = `${rootFontSize}|${context.getDefaultFontSize()}|${context.getDefaultFontWeight()}|${context.getDefaultFontFamily()}`;
  const key = `${style?.hashCodeForTextMeasurement() ?? ''}|${contextKey}|${letterSpacing}|${wordSpacing}|${fontVariantNumeric}`;
  const cached = fonts.get(key);
  if (cached) return cached;
  const css = readFont(context, style);
  const canvas = getCanvas(context);
  canvas.font = css;
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = canvas.measureText('');
  const font = { css, top: -ascent, height: ascent + descent, widths: new Cache<string, number>(10_000) };
  // Not cached while the drawing is outside the page, because it doesn't inherit the page's styles yet.
  if (context.getContainer().isConnected) fonts.put(key, font);
  return font;
}

const lengthOf = (spacing: string | undefined) => (!spacing || spacing === 'normal' ? '0px' : spacing);

/** Measures on a canvas, which needs no page layout. */
function measure(context: Context, { css }: Font, text: string): number {
  const canvas = getCanvas(context);
  const [letterSpacing, wordSpacing] = [lengthOf(context.letterSpacing), lengthOf(context.wordSpacing)];
  const isSpaced = letterSpacing !== '0px' || wordSpacing !== '0px';
  if (isSpaced && !('letterSpacing' in CanvasRenderingContext2D.prototype)) return measureInDrawing(context, css, text);
  Object.assign(canvas, { font: css, letterSpacing, wordSpacing });
  return canvas.measureText(text).width;
}

/** For browsers whose canvas doesn't support letter spacing. */
function measureInDrawing(context: Context, css: string, text: string): number {
  const probe = createWith('text', {});
  probe.style.font = css;
  probe.textContent = text;
  context.getStage().getElem().append(probe);
  const width = probe.getComputedTextLength();
  probe.remove();
  return width;
}

export function getFontBox(context: Context, style?: CSSStyle): FontBox {
  return getFont(context, style);
}

/** Returns the width in pixels, as the text is drawn: several spaces count as one. */
export function getTextWidth(context: Context, text: string, style?: CSSStyle): number {
  if (!text) return 0;
  const font = getFont(context, style);
  const cached = font.widths.get(text);
  if (cached !== undefined) return cached;
  // Applications also pass numbers as texts.
  const width = measure(context, font, String(text).replace(/[ \t\r\n]+/g, ' '));
  font.widths.put(text, width);
  return width;
}

export function clearFontCache(): void {
  fonts = new Cache(200);
}
