/*
 * Fills the middle of a pie with a label, with the result of the application's renderer, or with
 * both. The free radius is computed once and passed to both steps. The label becomes text in the
 * scene, which is shrunk, wrapped or cut until it fits, and gets a tooltip. Rendered content
 * becomes an HTML element in the chart's container instead, and the chart keeps a reference to it
 * so that the next one can replace it.
 */
import { SimpleObjPeer } from '../../../../plx/input/simpleObjPeer.ts';
import { Circle } from '../../../../plx/shapes/circle.ts';
import { CSSStyle } from '../../../../plx/style/cssStyle.ts';
import { MultilineText } from '../../../../plx/text/multilineText.ts';
import { TextUtils } from '../../../../plx/text/textUtils.ts';
import type { PieCenterOptions } from '../../chartOptions.ts';
import { formatVal } from '../../format/valueFormats.ts';
import { asStyle } from '../../style/levels.ts';
import type { PieChart } from '../pieChart.ts';
import { mayBeCut } from './sliceTexts.ts';

const DATATIP_COLOR = '#4b4b4b';

type Renderer = NonNullable<PieCenterOptions['renderer']>;

/** Returns the radius of the circle that is free for the content. */
function getRadius(pie: PieChart): number {
  const { innerRadius, radiusX } = pie.getGeometry();
  // Without a hole the content lies over the slices, so it gets more room if their labels are
  // outside: 90 instead of 50 for a radius of 100.
  return innerRadius > 0 ? innerRadius : radiusX * (pie.getLabelPos() === 'outsideSlice' ? 0.9 : 0.5);
}

/**
 * Minimum font sizes in pixels. Smaller letters aren't readable. A number that would need letters below
 * `SMALLEST_SINGLE_LINE_FONT` to fit on one line is wrapped instead.
 */
const SMALLEST_FONT = 8;
const SMALLEST_SINGLE_LINE_FONT = 10;
/** Share of the circle's width that a line can use. */
const LINE_SHARE = 0.9;

/** Reduces the font size until the whole text fits. If it never does, only texts without digits are cut. */
function fitLabel(text: MultilineText, radius: number, pie: PieChart): boolean {
  const string = text.getTextString();
  // Side of the largest square within the circle, about 70.7 for a radius of 50.
  const squareSide = radius * Math.SQRT2;
  const fits = (width: number, height: number) =>
    text.getLineHeight() <= height && text.wrapText(width, height, string.length, true) && !text.isTruncated();
  // A single line has more room than several, because it's at the widest part of the circle.
  const fitsOnLine = () => {
    const height = text.getLineHeight();
    // The line has to fit at its top and bottom edges, where the circle is narrower. With a radius
    // of 50 and a height of 60, the width there is √(10000 - 3600) = 80, of which 72 can be used.
    // The lower limit of 0 avoids NaN for a line that is taller than the circle.
    return fits(LINE_SHARE * Math.sqrt(Math.max(0, 4 * radius ** 2 - height ** 2)), Math.min(height, squareSide));
  };
  const style = text.getCSSStyle()?.clone() ?? new CSSStyle();
  const largest = Math.floor(text.getLineHeight());
  const shrink = (smallest: number, fitsWhole: () => boolean) => {
    // A failed attempt leaves the text at a small size, so the next one has to start from the
    // original style.
    text.setCSSStyle(style);
    // Tests the original style first, and then the sizes down to and including the smallest: 12,
    // 11 and 10 if `largest` is 12 and `smallest` is 10.
    for (let size = largest; !fitsWhole(); size--) {
      if (size < smallest) return false;
      text.setCSSStyle(style.clone().setStyle(CSSStyle.FONT_SIZE, `${size}px`));
    }
    return true;
  };
  const isWhole =
    (!mayBeCut(string) && shrink(SMALLEST_SINGLE_LINE_FONT, fitsOnLine)) ||
    shrink(SMALLEST_FONT, () => fits(squareSide, squareSide) || fitsOnLine());
  if (isWhole) pie.addChild(text);
  return isWhole || (mayBeCut(string) && TextUtils.fitText(text, squareSide, squareSide, pie));
}

function renderLabel(pie: PieChart, options: PieCenterOptions, radius: number): void {
  const [chart, { cx, cy }] = [pie.getChart(), pie.getGeometry()];
  const { label, labelStyle } = options;
  // The number 0 is a valid label, so this can't be a check for falsy values.
  if (label === undefined || label === null || label === '') return;
  const string =
    typeof label === 'number' ? formatVal({ ...options, scaling: options.scaling ?? 'auto' }, label) : label;
  const text = new MultilineText(chart.getCtx(), string);
  text.setCSSStyle(asStyle(labelStyle));
  if (!fitLabel(text, radius, pie)) return;
  text.alignCenter();
  // The height is read after fitting, which can change the font size and the number of lines.
  text.setX(cx).setY(cy - text.getDimensions().h / 2);
  pie.setCenterLabel(text);

  const renderer = chart.getOptions().tooltip?.renderer;
  const events = chart.getEventManager();
  const params = { type: 'pieCenterLabel' };
  if (!renderer) {
    events?.associate(text, new SimpleObjPeer(string, undefined, undefined, params));
    return;
  }
  // A custom tooltip belongs to the whole circle, not just to the letters.
  const circle = new Circle(chart.getCtx(), cx, cy, radius);
  circle.setInvisibleFill();
  pie.addChild(circle);
  const getTip = () => {
    const context = { component: chart.getOptions()._widgetConstructor, label };
    return chart.getCtx().getTooltipManager().getCustomTooltip(renderer, context);
  };
  events?.associate(circle, new SimpleObjPeer(undefined, getTip, DATATIP_COLOR, params));
}

function renderCustom(pie: PieChart, renderer: Renderer, { label }: PieCenterOptions, radius: number): void {
  const [chart, { cx, cy }] = [pie.getChart(), pie.getGeometry()];
  const context = chart.getCtx();
  // A square around the center. With a radius of 50, the outer one has sides of 100, and the inner
  // one, which lies within the circle, has sides of about 70.7.
  const boundsOf = (half: number) => ({ x: cx - half, y: cy - half, width: 2 * half, height: 2 * half });
  const content = renderer(
    context.fixRendererContext({
      outerBounds: boundsOf(radius),
      innerBounds: boundsOf(radius / Math.SQRT2),
      label,
      totalValue: pie.getTotalValue(),
      component: chart.getOptions()._widgetConstructor,
    }),
  );
  // The renderer can return one node or an array of them. Other values in the array are dropped.
  const nodes = [content].flat().filter((part) => part instanceof Node);
  const isText = typeof content === 'string' && content !== '';
  if (!isText && nodes.length === 0) return;
  const overlay = document.createElement('div');
  overlay.append(...nodes);
  if (isText) {
    overlay.textContent = content;
    const size = `${2 * radius}px`;
    Object.assign(overlay.style, {
      position: 'absolute',
      left: `${cx}px`,
      top: `${cy}px`,
      transform: 'translate(-50%, -50%)',
      width: size,
      height: size,
      display: 'flex',
      textAlign: 'center',
      alignItems: 'center',
      justifyContent: 'center',
      // The slices below still receive pointer events.
      pointerEvents: 'none',
    });
  }
  // The chart has one overlay at a time.
  chart.pieCenterDiv?.remove();
  chart.pieCenterDiv = overlay;
  context.getContainer().append(overlay);
  context.getOverlayAttachedCallback()?.(overlay);
}

/** Shows the application's content in the center of the pie: a label, or the result of its renderer. */
export function createPieCenter(pie: PieChart): void {
  const chart = pie.getChart();
  const options = chart.getOptions().pieCenter ?? {};
  const radius = getRadius(pie);
  renderLabel(pie, options, radius);
  if (!options.renderer) return;
  // An exception in the application's renderer is reported, and doesn't stop the caller.
  try {
    renderCustom(pie, options.renderer, options, radius);
  } catch (error) {
    chart.reportError('Failed to render the center of a pie:', error);
  }
}
