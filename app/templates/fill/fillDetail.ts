/*
 * Fills a page's sections by their kind, from a record or from one item of its child collections.
 * Plain sections get their fields and key filled here, while the other kinds go to their own
 * functions. All of them share one source of values and lists of values.
 */
import { batch } from 'kxs/kxobservable';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { rowOf, type ShownRecord, type Values } from '../record.ts';
import { fieldsOf, fillFields } from '../templateItem.ts';
import { ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { fillCounters, type RelatedPageData } from './fillCounters.ts';
import { fillKey } from './fillField.ts';
import { fillChildSection, fillEach, prepareNews, prepareRelated } from './sections.ts';

/** Lists of values of all object types, as stored under "lov". */
export type AllLovs = Readonly<Record<string, LovSlices | undefined>>;

/** Item of a child collection. */
export interface ShownItem {
  readonly childName: string;
  readonly values: Values;
}

/** Fills the sections of a page with a record, or with one of its child items. */
export function populateRowDataIntoDetailTemplates(
  sections: readonly FieldSetTemplate[],
  record: ShownRecord | undefined,
  slices: AllLovs,
  objectType: string,
  item?: ShownItem,
  entities?: RelatedPageData['entities'],
  relatedRows?: RelatedPageData['relatedRows'],
  stateId?: string,
): void {
  if (!record) return;
  const parentOrRecord = rowOf(record);
  // Undefined for a child item, which skips child sections and counters, as they describe the
  // whole record. The source below still gets the parent, because expressions are evaluated for
  // it.
  const row = item ? undefined : parentOrRecord;
  const lovs = new ListsOfValues(slices[objectType]);
  const { childName, values = record.currentValues } = item ?? {};
  const source = { objectType, values, lovs, row: parentOrRecord, childName };

  const fill = (section: FieldSetTemplate) => {
    switch (section.kind) {
      case 'child':
        if (row) fillChildSection(section, row, objectType, lovs);
        break;
      case 'related':
        prepareRelated(section);
        break;
      case 'companyNews':
        prepareNews(section);
        break;
      case 'counters':
        // Passes all sections, since labels and the status of appointments come from other
        // sections of the page.
        if (row) fillCounters(section, row, sections, { entities, relatedRows, stateId });
        break;
      default:
        fillFields(fieldsOf(section), source);
        if ('itemKey' in section && section.itemKey) fillKey(section.itemKey, source.values);
    }
  };
  // Groups the changes, so that observers don't react to a half-filled page.
  batch(() => fillEach(sections, row, fill));
}
