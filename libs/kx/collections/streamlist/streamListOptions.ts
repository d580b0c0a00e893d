import { element } from '../../elements/element.ts';
import { anything, either, number, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import { ExpandedKeySet, type KeySet } from '../../providers/keys/keySet.ts';
import type { PropsOf } from '../../vdom/defineComponent.ts';

const scrollPosition = record({
  y: number,
  /** Key of the row at the top of the view. `offsetY` is how far it's scrolled out. */
  key: anything(),
  offsetY: number,
  /** In a tree, the key of that row's parent. */
  parentKey: anything(),
});

export type StreamPosition = ValueOf<typeof scrollPosition>;

/** Describes a row to the templates. */
const rowContext = { data: {}, key: {}, metadata: {} };

export const kxStreamList = element(
  'kx-stream-list',
  {
    /** A data provider, flat or a tree. Without it, the list shows that rows are loading. */
    data: anything(),
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    scrollPolicy: oneOf('loadAll', 'loadMoreOnScroll').or('loadMoreOnScroll'),
    scrollPolicyOptions: record({
      fetchSize: number,
      maxCount: number,
      /** Element that scrolls instead of the list: an ancestor, or a selector for it. */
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
