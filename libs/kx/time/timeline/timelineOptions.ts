import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { ShortDesc } from '../../plx/scene/displayable.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { TimeComponentOptions, TimeTables } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';

/**
 * An "event" is a bubble at a point in time. A "duration-bar" also has a bar that shows the duration. A
 * "duration-event" is a bubble as long as the duration. With "auto", items that have an end get a bar.
 */
export type TimelineItemType = 'event' | 'duration-bar' | 'duration-event' | 'auto';

/** Appearance of an item in the overview. */
export interface MarkerOptions {
  readonly markerShape?: string | undefined;
  /** The fill is lighter on one side and darker on the other, unless `markerGradientFill` is set to anything. */
  readonly markerFillColor?: string | undefined;
  readonly markerGradientFill?: string | undefined;
  readonly markerOpacity?: number | undefined;
  /** Factors for the default size. */
  readonly markerScaleX?: number | undefined;
  readonly markerScaleY?: number | undefined;
  readonly markerShortDesc?: string | undefined;
  /** With "true", the default is a low rectangle instead of a circle. */
  readonly markerSD?: string | undefined;
}

export interface TimelineItemRecord extends MarkerOptions {
  /** Unique in the whole timeline. */
  readonly id?: Id;
  readonly start?: TimeValue | undefined;
  readonly end?: TimeValue | null | undefined;
  readonly itemType?: TimelineItemType | undefined;
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  /** URL of an image. */
  readonly thumbnail?: string | undefined;
  readonly shortDesc?: ShortDesc;
  /** Color of the bar. By default, bars get different colors in turn. */
  readonly durationFillColor?: string | undefined;
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
  /** Record of the data provider from which the element created the item. */
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

/** Direction in which bubbles are stacked. With "auto", that's away from the axis. */
export type ItemLayout = 'auto' | 'bottomToTop' | 'topToBottom';

export interface TimelineSeriesRecord {
  readonly id?: Id;
  readonly items?: readonly TimelineItemRecord[] | undefined;
  readonly label?: string | undefined;
  /** Message that explains why there are no items. */
  readonly emptyText?: string | undefined;
  readonly itemLayout?: ItemLayout | undefined;
  readonly svgStyle?: string | Css | undefined;
  readonly _itemData?: unknown;
}

type Renderer = (context: Readonly<Record<string, unknown>>) => unknown;

interface Format {
  /** Dates are passed as ISO text. */
  readonly converter?: { format(value: string): string | null | undefined } | undefined;
}

type Ability = 'enabled' | 'disabled';

export interface TimelineOptions extends TimeComponentOptions {
  orientation?: 'horizontal' | 'vertical';
  /**
   * With "discrete", the user turns pages, each as long as the initial viewport. This requires both times of the
   * viewport.
   */
  viewportNavigationMode?: 'continuous' | 'discrete';
  /** Only the first two are shown, one on each side of the axis. */
  series?: readonly TimelineSeriesRecord[] | null;
  overview?: {
    readonly rendered?: 'on' | 'off';
    /** Its width or height sets the size of the strip. */
    readonly style?: string | Css;
    readonly svgStyle?: string | Css;
  };
  itemDefaults?: {
    /** Lines from the bubbles to the axis. */
    readonly feelers?: 'on' | 'off';
  };
  itemBubbleContentRenderer?: Renderer | null;
  tooltip?: { readonly renderer?: Renderer | null };
  valueFormats?: { readonly date?: Format; readonly start?: Format; readonly end?: Format };
  dnd?: BaseOptions['dnd'] & {
    /**
     * Whether users can move items with a duration and change their start and end. The application has to update its
     * data when it's notified.
     */
    readonly move?: { readonly items?: Ability };
    readonly resize?: { readonly items?: Ability };
  };
  style?: string | Css;
  svgStyle?: string | Css;
  styleDefaults?: NonNullable<BaseOptions['styleDefaults']> & {
    readonly borderColor?: string;
    readonly minorAxis?: {
      readonly backgroundColor?: string;
      readonly borderColor?: string;
      readonly separatorColor?: string;
      readonly labelStyle?: string | Css;
    };
    readonly majorAxis?: { readonly labelStyle?: string | Css; readonly separatorColor?: string };
    readonly item?: { readonly titleStyle?: Css; readonly descriptionStyle?: Css };
    readonly series?: {
      readonly backgroundColor?: string;
      /** Colors of the bars, in turn. */
      readonly colors?: readonly string[];
      readonly labelStyle?: Css;
    };
  };
  /** "random" scatters the bubbles. */
  _ip?: string;
  /** Custom scales, as lists of times. */
  _cts?: TimeTables;
  _tzo?: number;
}
