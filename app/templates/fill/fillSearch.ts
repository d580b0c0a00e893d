/*
 * Shows search hits of mixed types as cards. Each row's resource name selects its layout, its
 * lists of values and its icon, and fillCard writes the row into a card that is reused or new. The
 * finished cards then replace the list's contents in one batch.
 */
import { batch, type ObservableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import type { LayoutTemplate } from '../../layout/layoutTemplate.ts';
import { findTypeIcon } from '../../vocabulary/iconMapping.ts';
import { type ItemTemplate, makeItem, replaceItems, type TemplateItem } from '../templateItem.ts';
import { ListsOfValues } from '../values/listsOfValues.ts';
import { fillCard } from './fillList.ts';

const findLayoutIcon = (template: ItemTemplate) =>
  'iconItem' in template && typeof template.iconItem === 'string' ? template.iconItem : undefined;

/** Fills a list with records of several types, each with its own layout. */
export function populateRowDataIntoSearchTemplate(
  rows: readonly model.Row[],
  layouts: Readonly<Record<string, LayoutTemplate | undefined>>,
  items: ObservableArray<TemplateItem>,
): void {
  const lovs = new Map<string, ListsOfValues>();
  const listsOf = (objectType: string) => {
    // Built once per type and call, so ten contacts share one instance.
    const lists = lovs.get(objectType) ?? new ListsOfValues(state.store.getState().lov[objectType]);
    lovs.set(objectType, lists);
    return lists;
  };
  const current = items.peek();
  const show = (row: model.Row, at: number): TemplateItem => {
    const objectType = row._getResourceName();
    const [template] = layouts[objectType] ?? [];
    // Thrown while the rows are still being mapped, before replaceItems runs, so the list keeps
    // its current cards.
    if (!template) throw new Error(`No layout for search results of type ${objectType}`);
    // Cards of other types have different slots.
    const card = current[at]?.entity?.name === objectType ? current[at] : makeItem(template);
    const icon = findLayoutIcon(template) ?? findTypeIcon(objectType);
    // The next call compares this name with the row's type to decide whether the card can be
    // reused.
    card.entity ??= { name: objectType, icon };
    fillCard(card, row, { objectType, lovs: listsOf(objectType) });
    return card;
  };
  batch(() => replaceItems(items, rows.map(show)));
}
