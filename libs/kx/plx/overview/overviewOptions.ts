import type { BaseOptions } from '../component/contract.ts';

type LineStyle = 'solid' | 'none';
type Time = number | undefined;

export interface OverviewStyle {
  readonly overviewBackgroundColor?: string;
  readonly currentTimeIndicatorColor?: string;
  /** Color of the ticks. */
  readonly timeIndicatorColor?: string;
  readonly timeAxisBarColor?: string;
  readonly timeAxisBarAlpha?: number;
  /** CSS text. */
  readonly labelStyle?: string;
  /** Panels over the areas outside the window: "left" is before it, "right" is after it. */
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
  /** Line along the strip, before and after the window. It's only drawn if it has a color. */
  readonly borderTopColor?: string;
  readonly borderTopStyle?: LineStyle;
  readonly handleFillColor?: string;
  readonly handleTextureColor?: string;
  /** Icon class for the texture of the left and right handles. By default, they have dots. */
  readonly horHandleBackgroundClass?: string;
  readonly horHandleSize?: number;
  /** Icon class for the texture of the top and bottom handles. */
  readonly vertHandleBackgroundClass?: string;
  readonly vertHandleSize?: number;
}

/** Short names with which owners pass their own style. */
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

/**
 * Times are milliseconds, or any other numbers that the owner uses. If a direction has no range, the window can't move
 * in it.
 */
export interface OverviewOptions extends BaseOptions, ShortStyle {
  readonly xMin?: Time;
  readonly xMax?: Time;
  /** Range that the window shows. */
  readonly x1?: Time;
  readonly x2?: Time;
  readonly yMin?: Time;
  readonly yMax?: Time;
  readonly y1?: Time;
  readonly y2?: Time;
  readonly currentTime?: Time;
  readonly orientation?: 'horizontal' | 'vertical';
  readonly overviewPosition?: 'above' | 'below';
  /** Names separated by single spaces. If "zoom" is one of them, users can't resize the window. */
  readonly featuresOff?: string;
  /** Smallest range that the window can show. */
  readonly minimumWindowSize?: number;
  readonly leftMargin?: number;
  readonly rightMargin?: number;
  /** With "off", the window moves to a click without an animation. */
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

/** Short names take precedence over the others, which may come from the defaults. */
export function getOverviewStyle(options: OverviewOptions): OverviewStyle {
  const values: ReadonlyMap<string, unknown> = new Map(Object.entries(options));
  const shortStyles = Object.entries(shortNames).flatMap(([short, name]) => {
    const value = values.get(short);
    return value === undefined ? [] : [[name, value] as const];
  });
  return { ...options.style, ...Object.fromEntries(shortStyles) };
}
