import { element } from '../../elements/element.ts';
import { boolean, record, string } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';

export const masonryLayout = element(
  'kx-masonry-layout',
  {
    /** Selects what in a tile the user takes hold of to move it. Without it, tiles keep their order. */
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
