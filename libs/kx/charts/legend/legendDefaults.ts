/*
 * Supplies the option values that apply where the application sets none, and scales gaps to the
 * text size. The gaps in `layout` are full sizes, which `getGapSize` reduces for small text.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import { asStyle } from '../chart/style/levels.ts';
import type { LegendGaps, LegendOptions } from './legendOptions.ts';

/** Text height in pixels from which gaps have their full size. Smaller texts get smaller gaps. */
const FULL_HEIGHT = 14;

/**
 * A function, so that the legend title and the section titles each get their own style object.
 */
const titleStyle = () => new CSSStyle('font-size: 12px; font-weight: 600; color: var(--ink-2, #4f546a);');

/**
 * Full sizes in pixels, before any scaling.
 */
const layout: LegendGaps = {
  outerGapWidth: 3,
  outerGapHeight: 3,
  titleGapWidth: 17,
  titleGapHeight: 9,
  symbolGapWidth: 7,
  symbolGapHeight: 4,
  rowGap: 4,
  columnGap: 20,
  sectionGapHeight: 16,
  sectionGapWidth: 24,
};

export class LegendDefaults extends BaseComponentDefaults<LegendOptions> {
  constructor(context?: Context) {
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          orientation: 'vertical',
          textStyle: new CSSStyle('font-size: 12px; color: var(--ink, #191a25);'),
          titleStyle: titleStyle(),
          _sectionTitleStyle: titleStyle(),
          titleHalign: 'start',
          hiddenCategories: [],
          hideAndShowBehavior: 'off',
          hoverBehavior: 'none',
          hoverBehaviorDelay: 200,
          scrolling: 'asNeeded',
          halign: 'start',
          valign: 'top',
          drilling: 'off',
          dnd: { drag: { series: {} }, drop: { legend: {} } },
          _color: '#a6acb1',
          _markerShape: 'square',
          _lineWidth: 3,
          layout,
        },
      },
      context,
    );
  }

  /**
   * Returns a gap in whole pixels, scaled by the height of the legend's item text. With a text
   * height of 7, the factor is 0.5, so a gap of 20 becomes 10 and one of 7 becomes 4.
   */
  static getGapSize(legend: { getCtx(): Context; getOptions(): LegendOptions }, gap: number): number {
    const height = TextUtils.getTextStringHeight(legend.getCtx(), asStyle(legend.getOptions().textStyle));
    // The factor stops at 1, so large text doesn't widen gaps. Rounding up keeps small gaps from
    // vanishing.
    return Math.ceil(gap * Math.min(height / FULL_HEIGHT, 1));
  }

  /** The data of an item belongs to the application, so it isn't cloned. */
  override getNoCloneObject(): NoClonePaths {
    return { sections: { items: { _getDataContext: true } } };
  }
}
