import { SimpleObjPeer } from '../../../../plx/input/simpleObjPeer.ts';
import { Circle } from '../../../../plx/shapes/circle.ts';
import { CSSStyle } from '../../../../plx/style/cssStyle.ts';
import { MultilineText } from '../../../../plx/text/multilineText.ts';
import { TextUtils } from '../../../../plx/text/textUtils.ts';
import type { Chart } from '../../chart.ts';
import type { PieCenterOptions } from '../../chartOptions.ts';
import { formatVal } from '../../format/valueFormats.ts';
import { asStyle } from '../../style/levels.ts';
import type { PieChart } from '../pieChart.ts';
import { mayBeCut } from './sliceTexts.ts';

const DATATIP_COLOR = '#4b4b4b';

type Renderer = NonNullable<PieCenterOptions['renderer']>;

/** Of the circle that the middle has to itself. */
function getRadius(pie: PieChart): number {
  const { innerRadius, radiusX } = pie.getForm();
  return innerRadius > 0 ? innerRadius : radiusX * (pie.getLabelPos() === 'outsideSlice' ? 0.9 : 0.5);
}

/** Smaller letters can't be read. */
const SMALLEST_FONT = 8;

/** Numbers up to a thousand are as short as they can be: an axis would write 14.00. */
function writeLabel(chart: Chart, options: PieCenterOptions, label: number): string {
  const isShort = Number.isInteger(label) && Math.abs(label) < 1000;
  return isShort
    ? formatVal(chart, { ...options, scaling: 'none' }, label)
    : formatVal(chart, options, label, label, label, 0);
}

/** Makes the letters smaller until the whole text has room. Only one without digits can be cut then. */
function fitLabel(text: MultilineText, side: number, pie: PieChart): boolean {
  const string = text.getTextString();
  const isWhole = () =>
    text.getLineHeight() <= side && text.wrapText(side, side, string.length, true) && !text.isTruncated();
  const style = text.getCSSStyle()?.clone() ?? new CSSStyle();
  const height = text.getLineHeight();
  for (let size = Math.floor(height); !isWhole() && size >= SMALLEST_FONT; size--) {
    text.setCSSStyle(style.clone().setStyle(CSSStyle.FONT_SIZE, `${size}px`));
  }
  return (mayBeCut(string) || isWhole()) && TextUtils.fitText(text, side, side, pie);
}

function renderLabel(pie: PieChart, options: PieCenterOptions, radius: number): void {
  const [chart, { cx, cy }] = [pie.getChart(), pie.getForm()];
  const { label, labelStyle } = options;
  if (label === undefined || label === null || label === '') return;
  const side = radius * Math.SQRT2;
  const string = typeof label === 'number' ? writeLabel(chart, options, label) : label;
  const text = new MultilineText(chart.getCtx(), string);
  text.setCSSStyle(asStyle(labelStyle));
  if (!fitLabel(text, side, pie)) return;
  text.alignCenter();
  text.setX(cx).setY(cy - text.getDimensions().h / 2);
  pie.setCenterLabel(text);

  const renderer = chart.getOptions().tooltip?.renderer;
  const events = chart.getEventManager();
  const params = { type: 'pieCenterLabel' };
  if (!renderer) {
    events?.associate(text, new SimpleObjPeer(string, undefined, undefined, params));
    return;
  }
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
  const [chart, { cx, cy }] = [pie.getChart(), pie.getForm()];
  const context = chart.getCtx();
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
      // The slices below still meet the pointer.
      pointerEvents: 'none',
    });
  }
  chart.pieCenterDiv?.remove();
  chart.pieCenterDiv = overlay;
  context.getContainer().append(overlay);
  context.getOverlayAttachedCallback()?.(overlay);
}

/** What the application has for the middle of the pie: a label, or whatever its renderer makes. */
export function createPieCenter(pie: PieChart): void {
  const chart = pie.getChart();
  const options = chart.getOptions().pieCenter ?? {};
  const radius = getRadius(pie);
  renderLabel(pie, options, radius);
  if (!options.renderer) return;
  try {
    renderCustom(pie, options.renderer, options, radius);
  } catch (error) {
    chart.reportError('The renderer of the middle of a pie failed.', error);
  }
}
