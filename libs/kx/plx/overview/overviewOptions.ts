import type { BaseOptions } from '../component/contract.ts';

type LineStyle = 'solid' | 'none';
type Time = number | undefined;

export interface OverviewStyle {
  readonly overviewBackgroundColor?: string;
  readonly currentTimeIndicatorColor?: string;
  /** Of the ticks. */
  readonly timeIndicatorColor?: string;
  readonly timeAxisBarColor?: string;
  readonly timeAxisBarAlpha?: number;
  /** CSS text. */
  readonly labelStyle?: string;
  /** They lie over what is outside the window, before it and after it. */
  readonly leftFilterPanelColor?: string;
  readonly leftFilterPanelAlpha?: number;
  readonly rightFilterPanelColor?: string;
  readonly rightFilterPanelAlpha?: number;
  readonly windowBackgroundColor?: string;
  readonly windowBackgroundAlpha?: number;
  readonly windowBorderTopColor?: string;
  readonly windowBorderRightColor?: string;
  readonly windowBorderBottomColor?: string;
  readonly windowBorderLeftColor?: string;
  readonly windowBorderTopStyle?: LineStyle;
  readonly windowBorderRightStyle?: LineStyle;
  readonly windowBorderBottomStyle?: LineStyle;
  readonly windowBorderLeftStyle?: LineStyle;
  /** Beside the window. There is a line only where it has a colour. */
  readonly borderTopColor?: string;
  readonly borderTopStyle?: LineStyle;
  readonly handleFillColor?: string;
  readonly handleTextureColor?: string;
  /** An icon class for what marks a handle at the left and right, in place of dots. */
  readonly horHandleBackgroundClass?: string;
  readonly horHandleSize?: number;
  /** At the top and bottom. */
  readonly vertHandleBackgroundClass?: string;
  readonly vertHandleSize?: number;
}

/** Short names by which owners pass on their own style. */
interface ShortStyle {
  readonly _wbc?: string;
  readonly _hfc?: string;
  readonly _wbtc?: string;
  readonly _wbrc?: string;
  readonly _wbbc?: string;
  readonly _wblc?: string;
  readonly _obc?: string;
  readonly _ctic?: string;
  readonly _hbc?: string;
  readonly _hs?: number;
  readonly _vhbc?: string;
  readonly _vhs?: number;
}

/** Times are milliseconds, or whatever else the owner counts. A direction without a range is one in which the window stands still. */
export interface OverviewOptions extends BaseOptions, ShortStyle {
  readonly xMin?: Time;
  readonly xMax?: Time;
  /** What the window shows. */
  readonly x1?: Time;
  readonly x2?: Time;
  readonly yMin?: Time;
  readonly yMax?: Time;
  readonly y1?: Time;
  readonly y2?: Time;
  readonly currentTime?: Time;
  readonly orientation?: 'horizontal' | 'vertical';
  readonly overviewPosition?: 'above' | 'below';
  /** Names with single spaces between them. Without "zoom" the window keeps its size. */
  readonly featuresOff?: string;
  /** The least range that the window can show. */
  readonly minimumWindowSize?: number;
  readonly leftMargin?: number;
  readonly rightMargin?: number;
  /** "off" puts the window at once where the user clicks. */
  readonly animationOnClick?: 'on' | 'off' | undefined;
  readonly rtl?: string | boolean;
  readonly style?: OverviewStyle;
}

const shortNames = {
  _wbc: 'windowBackgroundColor',
  _hfc: 'handleFillColor',
  _wbtc: 'windowBorderTopColor',
  _wbrc: 'windowBorderRightColor',
  _wbbc: 'windowBorderBottomColor',
  _wblc: 'windowBorderLeftColor',
  _obc: 'overviewBackgroundColor',
  _ctic: 'currentTimeIndicatorColor',
  _hbc: 'horHandleBackgroundClass',
  _hs: 'horHandleSize',
  _vhbc: 'vertHandleBackgroundClass',
  _vhs: 'vertHandleSize',
} as const satisfies Record<keyof ShortStyle, keyof OverviewStyle>;

/** The short names count more than the others, which may come from the defaults. */
export function getOverviewStyle(options: OverviewOptions): OverviewStyle {
  const values: ReadonlyMap<string, unknown> = new Map(Object.entries(options));
  const given = Object.entries(shortNames).flatMap(([short, name]) => {
    const value = values.get(short);
    return value === undefined ? [] : [[name, value] as const];
  });
  return { ...options.style, ...Object.fromEntries(given) };
}
