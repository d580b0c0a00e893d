import { element } from '../../elements/element.ts';
import { object } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { IndexerSection } from './strip.ts';

/** Knows the sections of a list, and moves the list to one of them. */
export interface IndexerModel {
  /** Stands for all entries that belong to no section. */
  readonly SECTION_OTHERS: IndexerSection;
  getIndexableSections(): readonly IndexerSection[];
  /** Those without entries. */
  getMissingSections?(): readonly IndexerSection[];
  setSection(section: IndexerSection): unknown;
}

export const kxIndexer = element(
  'kx-indexer',
  { data: object<IndexerModel>() },
  {
    methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'],
    extension: { _INNER_ELEM: 'ul', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] },
  },
);

export type IndexerOptions = OptionsOf<typeof kxIndexer>;
