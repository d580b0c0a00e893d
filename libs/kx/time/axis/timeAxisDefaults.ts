/*
 * Provides the default colours and label style of a time axis under the skin name `mirel`, and
 * names the option values that must not be cloned.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';

/** Defaults for "mirel", the only skin. */
const mirel: TimeAxisOptions = {
  backgroundColor: 'rgba(255,255,255,0)',
  borderColor: 'var(--line, #d9dfe3)',
  separatorColor: 'var(--edge-soft, #bcc7d2)',
  labelStyle: `${BaseComponentDefaults.FONT_SIZE_12} color: var(--ink-2, #333333);`,
};

export class TimeAxisDefaults extends BaseComponentDefaults<TimeAxisOptions> {
  constructor(context?: Pick<Context, 'dataProviderProps'>) {
    super({ mirel }, context);
  }

  /**
   * The two axis entries hold live `TimeAxis` instances, and a copy would no longer follow the
   * axis that is on screen. Within `_resources`, only the listed converters are marked, not the
   * whole object.
   */
  override getNoCloneObject(): NoClonePaths {
    return {
      _majorAxis: true,
      _secondaryAxis: true,
      scale: true,
      zoomOrder: true,
      converter: true,
      _resources: {
        converter: true,
        converterVert: true,
        datedConverter: true,
        defaultDateConverter: true,
        defaultDateTimeConverter: true,
      },
    };
  }
}
