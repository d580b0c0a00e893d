import { element } from '../../elements/element.ts';
import { anything, either, number, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import { ExpandedKeySet, type KeySet } from '../../providers/keys/keySet.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';

const scrollPosition = record({
  y: number,
  /** Of the row at the top, and how far it is scrolled out. */
  key: anything(),
  offsetY: number,
  /** Of the row above that one in a tree. */
  parentKey: anything(),
});

export type StreamPosition = ValueOf<typeof scrollPosition>;

/** What templates are told of a row. */
const rowContext = { data: {}, key: {}, metadata: {} };

export const kxStreamList = element(
  'kx-stream-list',
  {
    /** A data provider, flat or a tree. Without it, the list shows that rows are on their way. */
    data: anything(),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    scrollPolicy: oneOf('loadAll', 'loadMoreOnScroll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Scrolls the list in place of the list itself: an element around it, or a selector. */
      scroller: either(string, object()).as<string | HTMLElement>(),
    }).or({ fetchSize: 25, maxCount: 500 }),
    scrollPosition: scrollPosition.or({ y: 0 }).writeback(),
  },
  {
    methods: ['focus'],
    slots: { itemTemplate: { data: rowContext }, groupTemplate: { data: rowContext } },
    extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label', 'aria-labelledby'] },
  },
);

export interface StreamListProps extends PropsOf<typeof kxStreamList> {
  readonly 'aria-label'?: string;
  readonly 'aria-labelledby'?: string;
}
