/*
 * Supplies the option values that apply where a chart sets none, such as a horizontal layout from
 * the top start corner with selection, drilling and animations off.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { strings } from '../chart/chartTexts.ts';
import type { PictoChartOptions } from './pictoChartOptions.ts';

export class PictoChartDefaults extends BaseComponentDefaults<PictoChartOptions> {
  constructor(context?: Context) {
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          translations: { ...strings, componentName: 'Picto chart' },
          animationOnDisplay: 'none',
          animationOnDataChange: 'none',
          animationDuration: 750,
          drilling: 'off',
          hiddenCategories: [],
          highlightedCategories: [],
          highlightMatch: 'all',
          hoverBehavior: 'none',
          hoverBehaviorDelay: 200,
          layout: 'horizontal',
          layoutOrigin: 'topStart',
          selection: [],
          selectionMode: 'none',
          _defaultColor: '#a6acb1',
          _noneShapeColor: 'rgba(255,255,255,0)',
          _defaultSize: 32,
          _defaultShape: 'rectangle',
          _gapRatio: 0.25,
          _statusMessageStyle: new CSSStyle('font-size: 14px; color: var(--ink-2, #4f546a);'),
        },
      },
      context,
    );
  }
}
