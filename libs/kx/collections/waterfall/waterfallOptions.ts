import { element } from '../../elements/element.ts';
import { anything, either, number, object, oneOf, record, string } from '../../elements/property.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';

export const kxWaterfallLayout = element(
  'kx-waterfall-layout',
  {
    /** A data provider. Without it, the layout shows that cards are on their way. */
    data: anything(),
    scrollPolicy: oneOf('loadAll', 'loadMoreOnScroll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Scrolls the cards in place of the layout itself: an element around it, or a selector. */
      scroller: either(string, object()).as<string | HTMLElement>(),
    }).or({ fetchSize: 25, maxCount: 500 }),
    scrollPosition: record({
      y: number,
      /** Of the card at the top, and how far it is scrolled out. */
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
