/*
 * Holds the default options of the tag cloud as a single set under the key `mirel`, and hands them
 * to the base class together with the context. By default, words stand in rows, and selection,
 * hover effects and animations are off.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { strings } from '../chart/chartTexts.ts';
import type { TagCloudOptions } from './tagCloudOptions.ts';

export class TagCloudDefaults extends BaseComponentDefaults<TagCloudOptions> {
  constructor(context?: Context) {
    // `componentName` comes after the spread texts, so it wins over an entry of the same name. The
    // renderer clones `_style` for each word before it adds sizes and colors, so this instance
    // stays unchanged there.
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          translations: { ...strings, componentName: 'Tag cloud' },
          animationOnDisplay: 'none',
          animationOnDataChange: 'none',
          hiddenCategories: [],
          hideAndShowBehavior: 'none',
          highlightedCategories: [],
          highlightMatch: 'all',
          hoverBehavior: 'none',
          layout: 'rectangular',
          selectionMode: 'none',
          touchResponse: 'auto',
          _statusMessageStyle: new CSSStyle('font-size: 14px; color: var(--ink-2, #4f546a);'),
          styleDefaults: {
            animationDuration: 500,
            hoverBehaviorDelay: 200,
            _style: new CSSStyle('color: var(--ink, #191a25);'),
          },
        },
      },
      context,
    );
  }
}
