import { Agent } from '../util/agent.ts';
import type { OverviewOptions } from './overviewOptions.ts';

export interface OverviewTick {
  readonly time: number | string;
  readonly label: string;
}

/** Filled range, with its start, its end and its color. */
export interface OverviewTimeRange {
  readonly rs: number | string;
  readonly re: number | string;
  readonly c?: string;
}

/** Properties with which the strip is drawn. Owners add those that their own content needs. */
export interface OverviewProperties
  extends Pick<
    OverviewOptions,
    'xMin' | 'xMax' | 'x1' | 'x2' | 'yMin' | 'yMax' | 'y1' | 'y2' | 'currentTime' | 'animationOnClick'
  > {
  readonly orientation: 'horizontal' | 'vertical';
  readonly overviewPosition: 'below';
  readonly selectionMode: string;
  readonly featuresOff: readonly string[];
  /** Undefined if there is no minimum. */
  readonly minimumWindowSize: number | undefined;
  readonly leftMargin: number;
  readonly rightMargin: number;
  readonly isRtl: 'true' | 'false';
  readonly timeAxisInfo?: { readonly ticks?: readonly OverviewTick[] };
  readonly formattedTimeRanges?: readonly OverviewTimeRange[];
}

const toMargin = (value: unknown) => Math.max(0, Number(value) || 0);

/** Reads the options of a strip. Strips with their own content extend this class. */
export class OverviewParser {
  readonly #overview: { getCtx(): { getReadingDirection(): string | undefined } };

  constructor(overview: { getCtx(): { getReadingDirection(): string | undefined } }) {
    this.#overview = overview;
  }

  parse(options: OverviewOptions): OverviewProperties {
    return this.ParseRootAttributes(options);
  }

  /**
   * Returns the width of the range from `start` to `end`, if the range from `windowStart` to `windowEnd` is `width`
   * wide.
   */
  calculateWidth(start: number, end: number, windowStart: number, windowEnd: number, width: number): number {
    return windowEnd === windowStart ? 0 : (width * (end - start)) / (windowEnd - windowStart);
  }

  protected ParseRootAttributes(options: OverviewOptions): OverviewProperties {
    const { xMin, xMax, x1, x2, yMin, yMax, y1, y2, currentTime, animationOnClick } = options;
    const { minimumWindowSize = 0, rtl = Agent.isRightToLeft(this.#overview.getCtx()) } = options;
    return {
      ...{ xMin, xMax, x1, x2, yMin, yMax, y1, y2, currentTime, animationOnClick },
      orientation: options.orientation ?? 'horizontal',
      overviewPosition: 'below',
      selectionMode: 'none',
      featuresOff: options.featuresOff?.split(' ') ?? [],
      minimumWindowSize: minimumWindowSize > 0 ? minimumWindowSize : undefined,
      leftMargin: toMargin(options.leftMargin),
      rightMargin: toMargin(options.rightMargin),
      isRtl: String(rtl) === 'true' ? 'true' : 'false',
    };
  }
}
