import { batch } from 'kxs/kxobservable';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { rowOf, type ShownRecord } from '../record.ts';
import { fieldsOf, fillFields } from '../templateItem.ts';
import { ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { fillCounters, type RelatedPageData } from './fillCounters.ts';
import { fillKey } from './fillField.ts';
import { fillChildSection, fillEach, prepareNews, prepareRelated } from './sections.ts';

/** Lists of values of all object types, as stored under "lov". */
export type AllLovs = Readonly<Record<string, LovSlices | undefined>>;

/**
 * Fills the sections of a page with a record. If `childName` is set, the record is an item of that child collection.
 */
export function populateRowDataIntoDetailTemplates(
  sections: readonly FieldSetTemplate[],
  record: ShownRecord | undefined,
  slices: AllLovs,
  objectType: string,
  childName?: string,
  entities?: RelatedPageData['entities'],
  relatedRows?: RelatedPageData['relatedRows'],
  stateId?: string,
): void {
  if (!record) return;
  const row = rowOf(record);
  const lovs = new ListsOfValues(slices[objectType]);
  const source = { objectType, values: record.currentValues, lovs, row, childName };

  const fill = (section: FieldSetTemplate) => {
    switch (section.kind) {
      case 'child':
        if (row && !childName) fillChildSection(section, row, objectType, lovs);
        break;
      case 'related':
        prepareRelated(section);
        break;
      case 'companyNews':
        prepareNews(section);
        break;
      case 'counters':
        if (row) fillCounters(section, row, sections, { entities, relatedRows, stateId });
        break;
      default:
        fillFields(fieldsOf(section), source);
        if ('itemKey' in section && section.itemKey) fillKey(section.itemKey, source.values);
    }
  };
  batch(() => fillEach(sections, row, fill));
}
