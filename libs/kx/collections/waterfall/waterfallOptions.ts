import { element } from '../../elements/element.ts';
import { anything, either, number, object, oneOf, record, string } from '../../elements/property.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';

export const kxWaterfallLayout = element(
  'kx-waterfall-layout',
  {
    /** A data provider. Without it, the layout shows that cards are loading. */
    data: anything(),
    scrollPolicy: oneOf('loadAll', 'loadMoreOnScroll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Element that scrolls instead of the layout: an ancestor, or a selector for it. */
      scroller: either(string, object()).as<string | HTMLElement>(),
    }).or({ fetchSize: 25, maxCount: 500 }),
    scrollPosition: record({
      y: number,
      /** Key of the card at the top of the view. `offsetY` is how far it's scrolled out. */
      key: anything(),
      offsetY: number,
    })
      .or({ y: 0 })
      .writeback(),
  },
  {
    methods: ['focus'],
    slots: { itemTemplate: { data: { data: {}, key: {}, metadata: {} } } },
    extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label', 'aria-labelledby'] },
  },
);

export interface WaterfallLayoutProps extends PropsOf<typeof kxWaterfallLayout> {
  readonly 'aria-label'?: string;
  readonly 'aria-labelledby'?: string;
}
