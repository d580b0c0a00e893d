import { element } from '../../elements/element.ts';
import { boolean, record, string } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';

export const masonryLayout = element(
  'kx-masonry-layout',
  {
    /** Selector of the element in a tile that users drag to move it. Without one, tiles can't be reordered. */
    reorderHandle: string,
    disabled: boolean.or(false),
    translations: record({ labelCut: string, labelPasteBefore: string, labelPasteAfter: string }).or({}),
  },
  {
    methods: ['insertTile', 'removeTile', 'resizeTile', 'refresh'],
    events: ['kxBeforeInsert', 'kxBeforeRemove', 'kxBeforeResize', 'kxResize', 'kxBeforeReorder', 'kxReorder'],
  },
);

export type MasonryLayoutOptions = OptionsOf<typeof masonryLayout>;
