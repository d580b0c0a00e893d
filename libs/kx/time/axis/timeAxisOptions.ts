import type { BaseOptions } from '../../plx/component/contract.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { ScaleLabelPosition, TimeScale } from '../scales.ts';
import type { ScaleConverters, TimeAxisResources, TimeAxisView, TimeConverter, TimeTables } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';
import type { TimeAxis } from './timeAxis.ts';

export interface TimeAxisOptions extends BaseOptions, TimeAxisView {
  /** The whole range, of which a part can be on show. */
  readonly start?: TimeValue | undefined;
  readonly end?: TimeValue | undefined;
  readonly scale?: TimeScale | undefined;
  /** Coarsest first. Missing where there is only the one scale. */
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
  /** By the names of scales. */
  readonly _scaleLabelPosition?: Readonly<Record<string, ScaleLabelPosition>>;
  /** Across the axis, by its orientation. */
  readonly _labelAlignment?: { readonly horizontal?: 'middle' | 'top'; readonly vertical?: 'middle' };
  /** Its intervals begin with heavier ticks on this axis. */
  readonly _secondaryAxis?: TimeAxis | undefined;
  readonly _cts?: TimeTables | undefined;
  readonly _cfs?: TimeTables | undefined;
  /** Where the items of the host are. The axis only keeps it. */
  readonly _ip?: string | undefined;
  readonly _tzo?: number | undefined;
}
