import { observableArray, unwrap } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import { ViewTypes } from '../../../layout/definition.ts';
import { getLayout } from '../../../layout/getLayout.ts';
import type { LayoutTemplate } from '../../../layout/layoutTemplate.ts';
import { populateRowDataIntoSearchTemplate } from '../../../templates/fill/fillSearch.ts';
import { populateLovDataIntoListTemplate } from '../../../templates/fill/refreshLovs.ts';
import { getLovFields } from '../../../templates/findItems.ts';
import { fieldsOf, type TemplateItem } from '../../../templates/templateItem.ts';
import { getEntityDetails } from '../../../userAccess/entityDetails.ts';
import { findMatch } from './markMatches.ts';

export interface ResultCard {
  readonly row: model.Row;
  readonly item: TemplateItem;
  /** The matching value if none of the card's lines shows it. Otherwise empty. */
  readonly reason: string;
}

export const typeOf = (row: model.Row): string => row._getResourceName();

/** Whether a value is a short text for people, rather than a code or a key. */
const isReadable = (value: unknown): value is string =>
  typeof value === 'string' && value.length < 100 && !/^[\dA-Z_.-]*$/.test(value);

function findReason(row: model.Row, item: TemplateItem, searchText: string): string {
  const isMatch = (value: unknown) => findMatch(String(value ?? ''), searchText) !== undefined;
  if (!searchText || fieldsOf(item).some((field) => isMatch(unwrap(field.value)))) return '';
  return Object.values(row.currentValues).filter(isReadable).find(isMatch) ?? '';
}

/** Creates cards for records of any type. Loads the layout of each type only once. */
export class ResultCards {
  readonly layoutTemplates: Record<string, LayoutTemplate> = {};
  readonly #labels = new Map<string, string>();

  /** Leaves out records of types that the user may not read. */
  async keepReadable(rows: readonly model.Row[]): Promise<readonly model.Row[]> {
    const newTypes = [...new Set(rows.map(typeOf))].filter((type) => !this.#labels.has(type));
    await Promise.all(newTypes.map((type) => this.#loadType(type)));
    return rows.filter((row) => this.#labels.has(typeOf(row)));
  }

  labelOf(type: string): string {
    return this.#labels.get(type) ?? '';
  }

  make(rows: readonly model.Row[], searchText: string): readonly ResultCard[] {
    const items = observableArray<TemplateItem>();
    populateRowDataIntoSearchTemplate(rows, this.layoutTemplates, items);
    return items.peek().flatMap((item, index) => {
      const row = rows[index];
      return row ? [{ row, item, reason: findReason(row, item, searchText) }] : [];
    });
  }

  /** Call this when lists of values have arrived. Until then, the cards omit the codes that need them. */
  explainCodes(cards: readonly ResultCard[]): void {
    const { lov } = state.store.getState();
    for (const [type, layout] of Object.entries(this.layoutTemplates)) {
      const items = observableArray(cards.filter(({ row }) => typeOf(row) === type).map(({ item }) => item));
      for (const field of layout.flatMap(getLovFields)) populateLovDataIntoListTemplate(items, field, lov[type]);
    }
  }

  async #loadType(type: string): Promise<void> {
    try {
      const [layout, { label }] = await Promise.all([getLayout(type, ViewTypes.SEARCH), getEntityDetails(type)]);
      for (const field of layout.flatMap(getLovFields)) {
        field.hidesUnknownCodes = true;
        const request = { objectName: type, isPrefetched: true, isNeededByCards: true };
        void state.store.dispatch(actions.fetchLov(request, field.name));
      }
      this.layoutTemplates[type] = layout;
      this.#labels.set(type, label);
    } catch (error) {
      log.VKCoreLogger.getLogger().error(`Failed to load the layout for search results of the type ${type}: `, error);
    }
  }
}
