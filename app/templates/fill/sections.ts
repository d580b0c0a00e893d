import { observable, observableArray } from 'kxs/kxobservable';
import { log, type model, util } from 'vkcore';
import type {
  ChildSection,
  CompanyNewsSection,
  FieldSetTemplate,
  RelatedSection,
} from '../../layout/layoutTemplate.ts';
import { getCreateEnabledForChild } from '../contextualActions.ts';
import { isCutOff, isEmpty, itemsOf } from '../record.ts';
import { isTemplateItem, replaceItems } from '../templateItem.ts';
import type { ListsOfValues } from '../values/listsOfValues.ts';
import { write } from '../values/liveValue.ts';
import { showPendingCopies } from '../values/pendingCopies.ts';
import { makeCards } from './fillList.ts';
import { newestFirst } from './newestFirst.ts';

/** Fills each section. If one fails, the others are filled anyway. */
export function fillEach(
  sections: readonly FieldSetTemplate[],
  row: model.Row | undefined,
  fill: (section: FieldSetTemplate) => void,
): void {
  for (const section of sections) {
    try {
      fill(section);
      if (row) section.isFavorite = write(section.isFavorite, row.isFavorite());
    } catch (error) {
      log.VKCoreLogger.getLogger().error(`Failed to fill a section (${section.kind}): `, error);
    }
  }
}

/**
 * Whether the number of items is known. Records from lists come without their items, and only the server adds a new main
 * contact to a record's contacts.
 */
function isCountKnown({ name, props: { targetEntity, fieldMapping } }: ChildSection['child'], row: model.Row): boolean {
  const count = itemsOf(row.currentValues, name).length;
  if (row.currentValues[name] === undefined || (count === 0 && isCutOff(row.currentValues, name))) return false;
  const { PrimaryContactId: mainContact } = row.currentValues;
  const isNew = !isEmpty(mainContact) && !util.isSameKey(mainContact, row.getSnapshot(0)?.PrimaryContactId);
  const linkName = fieldMapping?.[0]?.sourceKey;
  if (targetEntity !== 'contacts' || !linkName || !isNew) return true;
  return itemsOf(row.currentValues, name).some((item) => util.isSameKey(item[linkName], mainContact));
}

/** Shows the items of a child collection as cards. */
export function fillChildSection(section: ChildSection, row: model.Row, objectType: string, lovs: ListsOfValues): void {
  const { child, template } = section;
  const { name: childName, labelSingular } = child;
  const actions = template.contextualActions ?? [];
  const records = newestFirst(
    childName,
    showPendingCopies(itemsOf(row.currentValues, childName), child.props).map((currentValues) => ({ currentValues })),
  );
  section.items ??= observableArray<unknown>();
  child.isCreateEnabled = write(child.isCreateEnabled, getCreateEnabledForChild(actions, row)[0]);
  child.count = write(child.count, isCountKnown(child, row) ? records.length : undefined);
  child.isCutOff = write(child.isCutOff, isCutOff(row.currentValues, childName));
  const cards = makeCards(section.items.peek().filter(isTemplateItem), template, records, {
    objectType,
    lovs,
    // The "create" action is next to the section's title.
    actions: actions.filter(({ name }) => name !== 'create'),
    parent: { row, childName, labelSingular },
  });
  replaceItems(section.items, cards);
}

/** Creates the observables of the section. Its records are fetched separately. */
export function prepareRelated(section: RelatedSection): void {
  const { related } = section;
  section.items ??= observableArray<unknown>();
  related.count ??= observable(0);
  related.showCreate ??= observable(related.createAccess);
  related.label ??= related.name;
}

export function prepareNews(section: CompanyNewsSection): void {
  section.items ??= observableArray<unknown>();
  section.lumafact.count ??= observable(0);
}
