import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { GaugeOptions } from './gaugeOptions.ts';
import { strings } from './gaugeTexts.ts';

/** Options that aren't cloned, because they never change. */
const noClonePaths: NoClonePaths = { thresholds: true, _thresholdColors: true, __layout: true };

export const gaugeDefaults = {
  skin: CSSStyle.SKIN_MIREL,
  min: 0,
  max: 100,
  center: {},
  color: 'var(--accent, #393737)',
  visualEffects: 'auto',
  animationOnDataChange: 'none',
  animationOnDisplay: 'none',
  animationDuration: 500,
  readOnly: 'true',
  metricLabel: { rendered: 'auto', scaling: 'auto', style: new CSSStyle(), textType: 'number', position: 'auto' },
  label: { style: new CSSStyle(), position: 'auto' },
  _statusMessageStyle: new CSSStyle('font-size: 12px; color: var(--ink-2, #4f546a);'),
  _thresholdColors: ['var(--fail, #ed6647)', 'var(--series-4, #fad55c)', 'var(--done, #68c182)'],
  __layout: { outerGap: 1, labelGap: 5 },
  translations: strings,
} satisfies GaugeOptions & { center: object };

/** All gauges of a type share one instance, because a list can show a gauge on each of its cards. */
export class GaugeDefaults<Options extends GaugeOptions = GaugeOptions> extends BaseComponentDefaults<Options> {
  constructor(defaults: Options) {
    // Options by skin. "mirel" is `CSSStyle.SKIN_MIREL`.
    super({ mirel: defaults });
  }

  override getNoCloneObject(): NoClonePaths {
    return noClonePaths;
  }
}
