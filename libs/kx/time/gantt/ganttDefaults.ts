/*
 * Supplies the default values of the gantt options and tells the base class how to treat them. The
 * constructor passes one set of defaults, under the key `mirel`. The map of paths marks values to
 * be shared instead of copied, and the animation duration is looked up in the resources before the
 * base class is asked.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { GanttOptions } from './ganttOptions.ts';
import { ANIMATION_DURATION, BASELINE_TASK_HEIGHT, STANDALONE_TASK_HEIGHT } from './ganttStyles.ts';
import { strings } from './ganttTexts.ts';

/**
 * Exempts just the converter, so the rest of a value format can still be copied.
 */
const converter = { converter: true } as const;
const axis = { converter: true, scale: true, zoomOrder: true } as const;

/** Options that aren't copied: data can be large, and copies of converters wouldn't work. */
export const noClonePaths: NoClonePaths = {
  start: true,
  end: true,
  viewportStart: true,
  viewportEnd: true,
  rows: true,
  dependencies: true,
  expanded: true,
  rowData: true,
  taskData: true,
  dependencyData: true,
  referenceObjects: { value: true },
  majorAxis: axis,
  minorAxis: axis,
  valueFormats: {
    baselineDate: converter,
    baselineEnd: converter,
    baselineStart: converter,
    date: converter,
    downtimeEnd: converter,
    downtimeStart: converter,
    end: converter,
    overtimeEnd: converter,
    overtimeStart: converter,
    progress: converter,
    start: converter,
  },
  _resources: {
    converter: true,
    defaultDateConverter: true,
    defaultDateTimeConverter: true,
    percentConverter: true,
  },
};

/**
 * Label positions are in order of preference, so "max" has to stay last: it chooses the roomiest
 * of the three places before it. The progress height is relative, so it follows the height of the
 * bar.
 */
const mirel: GanttOptions = {
  translations: strings,
  axisPosition: 'top',
  animationDuration: ANIMATION_DURATION,
  animationOnDataChange: 'none',
  animationOnDisplay: 'none',
  gridlines: { horizontal: 'hidden', vertical: 'visible' },
  selectionMode: 'none',
  timeCursor: 'off',
  rowDefaults: {},
  taskDefaults: {
    labelPosition: ['end', 'innerCenter', 'start', 'max'],
    overlap: { behavior: 'auto' },
    progress: { height: '100%' },
    baseline: { height: BASELINE_TASK_HEIGHT },
    height: STANDALONE_TASK_HEIGHT,
    type: 'auto',
  },
  rowAxis: { rendered: 'off', width: 'max-content', maxWidth: 'none' },
  _statusMessageStyle: new CSSStyle(),
};

export class GanttDefaults extends BaseComponentDefaults<GanttOptions> {
  constructor(context?: Context) {
    super({ mirel }, context);
  }

  /**
   * Returns the same module-level object on each call, so callers mustn't change it.
   */
  override getNoCloneObject(): NoClonePaths {
    return noClonePaths;
  }

  override getAnimationDuration(options: GanttOptions): string | number | undefined {
    const duration = options._resources?.animationDuration;
    // Checks the type, not truthiness, so a duration of 0 is returned as 0. If the resource is
    // missing or has another type, the base class decides.
    return typeof duration === 'number' || typeof duration === 'string'
      ? duration
      : super.getAnimationDuration(options);
  }
}
