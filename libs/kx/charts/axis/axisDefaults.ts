/*
 * Supplies the default options of an axis, registered under the skin they belong to, and
 * calculates the gaps around its labels. The gap sizes in `layout` are meant for labels of normal
 * size, and `getGapSize` scales them down for smaller ones.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { AxisOptions } from './axisOptions.ts';
import { toStyle } from './tickLabels.ts';

/** Line height of labels in pixels from which gaps have their full size. */
const FULL_LINE_HEIGHT = 14;

/** Defaults of the skin "mirel". */
const mirel: AxisOptions = {
  baselineScaling: 'zero',
  axisLine: { lineColor: '#9E9E9E', lineWidth: 1, rendered: 'on' },
  majorTick: {
    lineColor: 'rgba(196,206,215,0.4)',
    baselineColor: 'auto',
    lineWidth: 1,
    rendered: 'auto',
    lineStyle: 'solid',
  },
  minorTick: { lineColor: 'rgba(196,206,215,0.2)', lineWidth: 1, rendered: 'off', lineStyle: 'solid' },
  tickLabel: {
    scaling: 'auto',
    style: new CSSStyle(`${BaseComponentDefaults.FONT_FAMILY_MIREL_11}color: #333333;`),
    rotation: 'auto',
    rendered: 'on',
  },
  titleStyle: new CSSStyle(`${BaseComponentDefaults.FONT_FAMILY_MIREL_12}color: #737373;`),
  startGroupOffset: 0,
  endGroupOffset: 0,
  layout: {
    titleGap: 6,
    radialLabelGap: 5,
    insideLabelGapWidth: 4,
    insideLabelGapHeight: 2,
    hierarchicalLabelGapHeight: 8,
    hierarchicalLabelGapWidth: 15,
  },
  _locale: 'en-us',
};

export class AxisDefaults extends BaseComponentDefaults<AxisOptions> {
  /**
   * The context is optional, because `Axis.getDefaults` reads the defaults without having one.
   */
  constructor(context?: Context) {
    super({ [CSSStyle.SKIN_MIREL]: mirel }, context);
  }

  /** Returns a gap in pixels. Gaps shrink with small labels, but never grow. */
  static getGapSize(context: Context, { tickLabel, layout }: AxisOptions, name: string): number {
    const lineHeight = TextUtils.getTextStringHeight(context, toStyle(tickLabel?.style));
    // A gap of 5 becomes 3 at a line height of 7: half of 5 is 2.5, rounded up. At a line height
    // of 28 the factor is limited to 1, so the gap stays 5. A name that `layout` doesn't contain
    // gives 0.
    return Math.ceil((layout?.[name] ?? 0) * Math.min(lineHeight / FULL_LINE_HEIGHT, 1));
  }

  /**
   * Exempts the label converter and the groups from cloning.
   */
  override getNoCloneObject(): NoClonePaths {
    return { tickLabel: { converter: true }, groups: true };
  }
}
