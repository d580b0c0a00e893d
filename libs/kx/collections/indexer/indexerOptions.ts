import { element } from '../../elements/element.ts';
import { object } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { IndexerSection } from './strip.ts';

/** Provides the sections of a list, and scrolls the list to one of them. */
export interface IndexerModel {
  /** Section for all entries that belong to no other one. */
  readonly SECTION_OTHERS: IndexerSection;
  getIndexableSections(): readonly IndexerSection[];
  /** Sections without entries. */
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
