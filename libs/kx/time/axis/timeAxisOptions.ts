import type { BaseOptions } from '../../plx/component/contract.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { ScaleLabelPosition, TimeScale } from '../scales.ts';
import type { ScaleConverters, TimeAxisResources, TimeAxisView, TimeConverter, TimeTables } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';
import type { TimeAxis } from './timeAxis.ts';

export interface TimeAxisOptions extends BaseOptions, TimeAxisView {
  /** The whole range. Only a part of it may be visible. */
  readonly start?: TimeValue | undefined;
  readonly end?: TimeValue | undefined;
  readonly scale?: TimeScale | undefined;
  /** Coarsest first. If missing, `scale` is the only one. */
  readonly zoomOrder?: readonly TimeScale[] | undefined;
  readonly converter?: TimeConverter | ScaleConverters | undefined;
  readonly orientation?: 'horizontal' | 'vertical' | undefined;
  readonly style?: string | Css | undefined;
  readonly shortDesc?: string | undefined;
  readonly id?: string | undefined;
  readonly backgroundColor?: string;
  readonly borderColor?: string;
  readonly separatorColor?: string;
  readonly labelStyle?: string | Css;
  readonly _resources?: TimeAxisResources & Readonly<Record<string, unknown>>;
  /** Positions by scale name. */
  readonly _scaleLabelPosition?: Readonly<Record<string, ScaleLabelPosition>>;
  /** Alignment across the axis, for each orientation. */
  readonly _labelAlignment?: { readonly horizontal?: 'middle' | 'top'; readonly vertical?: 'middle' };
  /** Coarser axis of the same chart. Where its intervals start, this axis has heavier ticks. */
  readonly _secondaryAxis?: TimeAxis | undefined;
  /** Coarser axis next to this one. If it shows the day or year, the labels of this axis can omit it. */
  readonly _majorAxis?: TimeAxis | undefined;
  /** Custom scales with predefined intervals, by name. */
  readonly _cts?: TimeTables | undefined;
  /** Predefined labels ("custom formats") for the intervals of other scales, by scale name. */
  readonly _cfs?: TimeTables | undefined;
  /** Arrangement of the host's items, such as "random". The axis only stores it. */
  readonly _ip?: string | undefined;
  /** Offset of the time zone. The axis only stores it. */
  readonly _tzo?: number | undefined;
}
