import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { ShortDesc } from '../../plx/scene/displayable.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { TimeComponentOptions, TimeTables } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';

/**
 * A point in time, a bubble over a bar that shows how long it lasts, or a bubble that itself lasts that long. With "auto" an item
 * that has an end gets a bar.
 */
export type TimelineItemType = 'event' | 'duration-bar' | 'duration-event' | 'auto';

/** What stands for an item in the overview. */
export interface MarkerLook {
  readonly markerShape?: string | undefined;
  /** Lighter on one side and darker on the other, unless `markerGradientFill` is set to anything. */
  readonly markerFillColor?: string | undefined;
  readonly markerGradientFill?: string | undefined;
  readonly markerOpacity?: number | undefined;
  /** Factors of the usual size. */
  readonly markerScaleX?: number | undefined;
  readonly markerScaleY?: number | undefined;
  readonly markerShortDesc?: string | undefined;
  /** "true" for a low rectangle in place of a circle, as far as the item says nothing else. */
  readonly markerSD?: string | undefined;
}

export interface TimelineItemRecord extends MarkerLook {
  /** Unique in the whole timeline. */
  readonly id?: Id;
  readonly start?: TimeValue | undefined;
  readonly end?: TimeValue | null | undefined;
  readonly itemType?: TimelineItemType | undefined;
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  /** The address of a picture. */
  readonly thumbnail?: string | undefined;
  readonly shortDesc?: ShortDesc;
  /** Of the bar. Without it the bars take their colours in turn. */
  readonly durationFillColor?: string | undefined;
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
  /** That of the data provider, from which the element has made the item. */
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

/** Whether bubbles are stacked away from the axis, or towards it. */
export type ItemLayout = 'auto' | 'bottomToTop' | 'topToBottom';

export interface TimelineSeriesRecord {
  readonly id?: Id;
  readonly items?: readonly TimelineItemRecord[] | undefined;
  readonly label?: string | undefined;
  /** Says why there are no items. */
  readonly emptyText?: string | undefined;
  readonly itemLayout?: ItemLayout | undefined;
  readonly svgStyle?: string | Css | undefined;
  readonly _itemData?: unknown;
}

type Renderer = (context: Readonly<Record<string, unknown>>) => unknown;

interface Format {
  /** Dates come as ISO text. */
  readonly converter?: { format(value: string): string | null | undefined } | undefined;
}

type Ability = 'enabled' | 'disabled';

export interface TimelineOptions extends TimeComponentOptions {
  orientation?: 'horizontal' | 'vertical';
  /** "discrete" turns whole pages, each as long as what is on show at first. It needs both times of the viewport. */
  viewportNavigationMode?: 'continuous' | 'discrete';
  /** The first two are shown, one on each side of the axis. */
  series?: readonly TimelineSeriesRecord[] | null;
  overview?: {
    readonly rendered?: 'on' | 'off';
    /** Its width or height is that of the strip. */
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
    /** Whether the user can move items that last, and change when they begin or end. Applications do so with their data when they are told. */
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
      /** Of the bars, in turn. */
      readonly colors?: readonly string[];
      readonly labelStyle?: Css;
    };
  };
  /** "random" scatters the bubbles. */
  _ip?: string;
  /** Scales of the application's own, as lists of times. */
  _cts?: TimeTables;
  _tzo?: number;
}
