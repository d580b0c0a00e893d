/*
 * Builds the text of a slice's label and decides whether a text may be shortened to fit. A data
 * label set for the series comes first, then the text for the configured label type, and finally
 * the application's callback can replace either. Percentages are computed from the pie's current
 * total, so they change when that total does.
 */
import { IntlNumberConverter } from '../../../../locale/numbers/intlNumberConverter.ts';
import { convertBy } from '../../../axis/valueFormatter.ts';
import type { SliceLabelType } from '../../chartOptions.ts';
import type { ChartView } from '../../contract.ts';
import { formatVal, getValueFormat } from '../../format/valueFormats.ts';
import { customizeLabel, getDefaultDataLabel } from '../../style/dataLabels.ts';
import { getStyleDefaults } from '../../style/levels.ts';

/** The parts of a slice that its label text depends on. */
export interface LabelledSlice {
  getVal(): number;
  getData(): { readonly seriesIndex: number; readonly seriesLabel: string };
  getPieChart(): {
    getChart(): ChartView;
    getTotalValue(): number;
    getGeometry(): { readonly radiusX: number };
  };
}

/**
 * Diameter in pixels below which percentages have one decimal less.
 */
const SMALL_PIE = 150;

const typeOf = (chart: ChartView): SliceLabelType => getStyleDefaults(chart).sliceLabelType ?? 'percent';

/** Smaller shares need more digits to be distinguishable. */
function getDigits(share: number, diameter: number): number {
  // A share of 0.005 gets three decimals, 0.05 two, 0.5 one, and a full circle none.
  const digits = share < 0.01 ? 3 : share < 0.1 ? 2 : share < 1 ? 1 : 0;
  // The limit matters for a full circle in a small pie, which would get -1 decimals.
  return Math.max(0, diameter < SMALL_PIE ? digits - 1 : digits);
}

export function generateSlicePercentageString(slice: LabelledSlice): string {
  const pie = slice.getPieChart();
  const total = pie.getTotalValue();
  // Avoids a division by zero, which would show NaN.
  const share = total === 0 ? 0 : slice.getVal() / total;
  const { converter } = getValueFormat(pie.getChart(), 'label');
  // The application's converter receives the share as a fraction, such as 0.2 for 20%, and
  // replaces the choice of decimals below.
  if (converter) return convertBy(converter, share) ?? '';
  const digits = getDigits(share, 2 * pie.getGeometry().radiusX);
  // Equal limits keep trailing zeros, so 0.5 becomes "50.0%" in English.
  const percent = new IntlNumberConverter({
    style: 'percent',
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  });
  return percent.format(share);
}

export function getDefaultSliceLabelString(slice: LabelledSlice, labelType: SliceLabelType): string | undefined {
  const chart = slice.getPieChart().getChart();
  const { seriesIndex, seriesLabel } = slice.getData();
  // A negative index doesn't refer to a series, so there is no data label to look up.
  const custom = seriesIndex < 0 ? undefined : getDefaultDataLabel(chart, seriesIndex, 0);
  if (custom !== undefined) return custom;
  if (labelType === 'percent') return generateSlicePercentageString(slice);
  if (labelType === 'number') return formatVal(getValueFormat(chart, 'value'), slice.getVal());
  if (labelType === 'text') return seriesLabel;
  return labelType === 'textAndPercent' ? `${seriesLabel}, ${generateSlicePercentageString(slice)}` : undefined;
}

/** The result of the application's callback replaces the label, unless it's empty. */
export function generateSliceLabelString(slice: LabelledSlice): string | undefined {
  const chart = slice.getPieChart().getChart();
  const label = getDefaultSliceLabelString(slice, typeOf(chart));
  return customizeLabel(chart, label, slice.getData().seriesIndex, 0);
}

/** Whether a text can be cut. A number that is cut would be wrong. */
export const mayBeCut = (text: string) => !/\p{Nd}/u.test(text);

/** Whether the label can be shortened. */
export function _isTextLabel(slice: LabelledSlice, text: string): boolean {
  const type = typeOf(slice.getPieChart().getChart());
  // A text that starts with the name of the series can lose its end even if it contains digits,
  // such as "Rooms, 50.0%". If the callback returned something else, the digits decide.
  const isName = (type === 'text' || type === 'textAndPercent') && text.startsWith(slice.getData().seriesLabel);
  return isName || mayBeCut(text);
}
