import type { Context } from '../scene/context.ts';
import { createWith } from '../scene/svgElements.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { Cache } from '../util/cache.ts';

/** Where the letters of a font lie around the line on which they stand. Above it numbers are negative. */
export interface FontBox {
  readonly top: number;
  readonly height: number;
}

interface Font extends FontBox {
  readonly css: string;
  readonly widths: Cache<string, number>;
}

/** Of all drawings: charts on one page mostly share their fonts, and many of their labels. */
let fonts = new Cache<string, Font>(200);
let plainCanvas: CanvasRenderingContext2D | undefined;
/** These lie in the drawing's own element, and go with it. */
const canvasesInside = new WeakMap<Context, CanvasRenderingContext2D>();

function createCanvas(): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas').getContext('2d');
  if (!canvas) throw new Error('This browser cannot measure texts');
  // Otherwise it may leave out what the drawing has.
  canvas.fontKerning = 'normal';
  return canvas;
}

/** A canvas takes over the forms of numbers from the styles of its element, and only inside the page. */
function getCanvas(context: Context): CanvasRenderingContext2D {
  const variant = context.fontVariantNumeric ?? 'normal';
  if (variant === 'normal') {
    plainCanvas ??= createCanvas();
    return plainCanvas;
  }
  const known = canvasesInside.get(context);
  if (known?.canvas.isConnected && known.canvas.style.fontVariantNumeric === variant) return known;
  known?.canvas.remove();
  const canvas = createCanvas();
  Object.assign(canvas.canvas.style, { display: 'none', fontVariantNumeric: variant });
  context.getContainer().append(canvas.canvas);
  canvasesInside.set(context, canvas);
  return canvas;
}

/** As the drawing has it, with custom properties and relative sizes reckoned up. */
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
  const ofContext = `${rootFontSize}|${context.getDefaultFontSize()}|${context.getDefaultFontWeight()}|${context.getDefaultFontFamily()}`;
  const key = `${style?.hashCodeForTextMeasurement() ?? ''}|${ofContext}|${letterSpacing}|${wordSpacing}|${fontVariantNumeric}`;
  const known = fonts.get(key);
  if (known) return known;
  const css = readFont(context, style);
  const canvas = getCanvas(context);
  canvas.font = css;
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = canvas.measureText('');
  const font = { css, top: -ascent, height: ascent + descent, widths: new Cache<string, number>(10_000) };
  // Outside the page nothing is known of the styles around the drawing.
  if (context.getContainer().isConnected) fonts.put(key, font);
  return font;
}

const lengthOf = (spacing: string | undefined) => (!spacing || spacing === 'normal' ? '0px' : spacing);

/** On a canvas, which needs no layout of the page. */
function measure(context: Context, { css }: Font, text: string): number {
  const canvas = getCanvas(context);
  const [letterSpacing, wordSpacing] = [lengthOf(context.letterSpacing), lengthOf(context.wordSpacing)];
  const isSpaced = letterSpacing !== '0px' || wordSpacing !== '0px';
  if (isSpaced && !('letterSpacing' in CanvasRenderingContext2D.prototype)) return measureInDrawing(context, css, text);
  Object.assign(canvas, { font: css, letterSpacing, wordSpacing });
  return canvas.measureText(text).width;
}

/** For browsers whose canvas knows no space between letters. */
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

/** In pixels, as the text is drawn: several blanks are one there. */
export function getTextWidth(context: Context, text: string, style?: CSSStyle): number {
  if (!text) return 0;
  const font = getFont(context, style);
  const known = font.widths.get(text);
  if (known !== undefined) return known;
  // Pages also write numbers where texts belong.
  const width = measure(context, font, String(text).replace(/[ \t\r\n]+/g, ' '));
  font.widths.put(text, width);
  return width;
}

export function forgetFonts(): void {
  fonts = new Cache(200);
}
