/*
 * Supplies the base class with a timeline's default options, keyed by theme, and with the map of
 * option paths to exempt from copying.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { TimelineOptions } from './timelineOptions.ts';
import { ANIMATION_DURATION } from './timelineStyles.ts';
import { strings } from './timelineTexts.ts';

/**
 * Marks just the converter inside a format, whereas an entry such as `series: true` marks the
 * whole value.
 */
const converter = { converter: true } as const;

/** Options that aren't copied: data can be large, and copies of converters wouldn't work. */
export const noClonePaths: NoClonePaths = {
  start: true,
  end: true,
  viewportStart: true,
  viewportEnd: true,
  series: true,
  referenceObjects: { value: true },
  majorAxis: { converter: true, scale: true },
  minorAxis: { converter: true, scale: true, zoomOrder: true },
  valueFormats: { date: converter, end: converter, start: converter },
  _resources: {
    converter: true,
    converterVert: true,
    datedConverter: true,
    defaultDateConverter: true,
    defaultDateTimeConverter: true,
  },
};

/** Defaults of the theme "mirel". */
const mirel: TimelineOptions = {
  translations: strings,
  animationDuration: ANIMATION_DURATION,
  animationOnDataChange: 'none',
  animationOnDisplay: 'none',
  selectionMode: 'none',
  _statusMessageStyle: new CSSStyle(),
};

export class TimelineDefaults extends BaseComponentDefaults<TimelineOptions> {
  constructor(context?: Context) {
    // The shorthand makes the constant's name the key of the theme, so renaming the constant would
    // change that key.
    super({ mirel }, context);
  }

  /**
   * Hands out the one exported object, not a copy, so a change to it would reach all callers.
   */
  override getNoCloneObject(): NoClonePaths {
    return noClonePaths;
  }
}
