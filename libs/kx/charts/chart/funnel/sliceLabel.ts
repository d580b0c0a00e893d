import type { Dimension } from '../../../plx/geom/dimension.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesLabel, getVal } from '../data/items.ts';
import { formatLabel, getValueFormat } from '../format/valueFormats.ts';
import { _parseLowHighArray, getDataLabel } from '../style/dataLabels.ts';
import { asStyle, getStyleDefaults, levelsOf } from '../style/levels.ts';

const _MIN_CHARS_DATA_LABEL = 3;
/** Margin of the label's background on each side, relative to the label's height. */
const BACKGROUND_MARGIN = 0.15;
const BACKGROUND_RADIUS = 2;

interface LabelLook {
  readonly color: string | undefined;
  /** True if the label needs its own background to be readable, because there is a pattern or two colors behind it. */
  readonly hasBackground: boolean;
}

function getStyle(chart: ChartView, series: number, color: string | undefined, weight: number | undefined): CSSStyle {
  const { item } = levelsOf(chart, series, 0);
  const { _dataLabelStyle, dataLabelStyle } = getStyleDefaults(chart);
  const colorStyle = color ? new CSSStyle({ color }) : undefined;
  return CSSStyle.mergeStyles([
    asStyle(_dataLabelStyle),
    weight === undefined ? undefined : new CSSStyle({ fontWeight: weight }),
    colorStyle,
    _parseLowHighArray(dataLabelStyle),
    _parseLowHighArray(item?.labelStyle),
    Agent.isHighContrast() ? colorStyle : undefined,
  ]);
}

/** Returns the name and the value of a slice, because funnels and pyramids have no legend or axis that shows them. */
function getTexts(chart: ChartView, series: number): readonly string[] {
  const { item, defaults } = levelsOf(chart, series, 0);
  if ((item?.labelPosition ?? defaults.dataLabelPosition) === 'none') return [];
  const name = getSeriesLabel(chart, series);
  const ownValue = getVal(chart, series, 0);
  const value =
    getDataLabel(chart, series, 0) ??
    (ownValue === undefined ? undefined : formatLabel(getValueFormat(chart, 'value'), ownValue));
  return [value?.includes(name) ? undefined : name, value].filter((text): text is string => !!text);
}

export interface SliceLabel {
  readonly node: Container;
  /** Width of the text. A label can't be measured before it's drawn. */
  readonly width: number;
}

/**
 * Creates the label of a slice, centered on the origin. Undefined if there isn't even room for the start of the name.
 */
export function createSliceLabel(
  chart: ChartView,
  series: number,
  availableSize: Readonly<Dimension>,
  { color, hasBackground }: LabelLook,
): SliceLabel | undefined {
  const context = chart.getCtx();
  const texts = getTexts(chart, series).map((string, index) => {
    const text = new OutputText(context, string);
    text.setCSSStyle(getStyle(chart, series, color, index > 0 ? 400 : undefined));
    return text;
  });
  const [first, second] = texts;
  if (!first) return undefined;
  const label = new Container(context);
  label.setMouseEnabled(false);
  const [{ w, h }, other] = [first.getDimensions(), second?.getDimensions()];
  const spaceWidth = TextUtils.getTextStringWidth(context, '\u00a0', first.getCSSStyle());
  const lineWidth = w + (other ? spaceWidth + other.w : 0);
  let size = { w: lineWidth, h };
  if (lineWidth <= availableSize.w && h <= availableSize.h) {
    const isRightToLeft = Agent.isRightToLeft(context);
    first.setX(isRightToLeft ? lineWidth / 2 - w : -lineWidth / 2);
    second?.setX(isRightToLeft || !other ? -lineWidth / 2 : lineWidth / 2 - other.w);
    for (const text of texts) {
      TextUtils.centerTextVertically(text, 0);
      label.addChild(text);
    }
  } else {
    const secondLine = other && other.w <= availableSize.w && h + other.h <= availableSize.h ? other : { w: 0, h: 0 };
    if (!TextUtils.fitText(first, availableSize.w, availableSize.h - secondLine.h, label, _MIN_CHARS_DATA_LABEL))
      return undefined;
    const firstLine = first.getDimensions();
    size = { w: Math.max(firstLine.w, secondLine.w), h: firstLine.h + secondLine.h };
    first.setX(-firstLine.w / 2).setY(-size.h / 2);
    if (second && secondLine.h > 0) {
      second.setX(-secondLine.w / 2).setY(-size.h / 2 + firstLine.h);
      label.addChild(second);
    }
  }
  if (hasBackground) {
    const margin = BACKGROUND_MARGIN * size.h;
    const background = new Rect(context, -size.w / 2 - margin, -size.h / 2, size.w + 2 * margin, size.h);
    background.setCornerRadius(BACKGROUND_RADIUS, BACKGROUND_RADIUS);
    background.setSolidFill('#FFFFFF', 0.9);
    label.addChildAt(background, 0);
  }
  return { node: label, width: size.w };
}
