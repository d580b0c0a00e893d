import { observableArray } from 'kxs/kxobservable';
import { log, type model } from 'vkcore';
import { ViewTypes } from '../../../layout/definition.ts';
import { getLayout } from '../../../layout/getLayout.ts';
import type { LayoutTemplate } from '../../../layout/layoutTemplate.ts';
import { populateRowDataIntoSearchTemplate } from '../../../templates/fillSearch.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import { getEntityDetails } from '../../../userAccess/entityDetails.ts';

/** Of more records than this, a search through all types shows only the first of each type. */
export const ROW_LIMIT_COUNT = 50;
const RECORDS_PER_OBJECT_COUNT = 5;

/** A record that was found. */
export interface ResultCard {
  readonly row: model.Row;
  readonly item: TemplateItem;
  /** What its type is called, where the card before it has another one. */
  readonly heading: string;
}

const typeOf = (row: model.Row) => row._getResourceName();

export function capRows(rows: readonly model.Row[]): readonly model.Row[] {
  if (rows.length <= ROW_LIMIT_COUNT) return rows;
  const counts = new Map<string, number>();
  return rows.filter((row) => {
    const count = (counts.get(typeOf(row)) ?? 0) + 1;
    counts.set(typeOf(row), count);
    return count <= RECORDS_PER_OBJECT_COUNT;
  });
}

/** Makes cards of records of any type, and asks only once how a type looks. */
export class ResultCards {
  readonly layoutTemplates: Record<string, LayoutTemplate> = {};
  readonly #labels = new Map<string, string>();

  /** Leaves out the records of types that the user may not read. */
  async make(rows: readonly model.Row[]): Promise<readonly ResultCard[]> {
    const unknown = [...new Set(rows.map(typeOf))].filter((type) => !this.#labels.has(type));
    await Promise.all(unknown.map((type) => this.#learn(type)));
    const readable = rows.filter((row) => this.#labels.has(typeOf(row)));
    const items = observableArray<TemplateItem>();
    populateRowDataIntoSearchTemplate(readable, this.layoutTemplates, items);
    const labels = readable.map((row) => this.#labels.get(typeOf(row)) ?? '');
    return items.peek().flatMap((item, at) => {
      const [row, label = ''] = [readable[at], labels[at]];
      return row ? [{ row, item, heading: label === labels[at - 1] ? '' : label }] : [];
    });
  }

  async #learn(type: string): Promise<void> {
    try {
      const [layout, { label }] = await Promise.all([getLayout(type, ViewTypes.SEARCH), getEntityDetails(type)]);
      this.layoutTemplates[type] = layout;
      this.#labels.set(type, label);
    } catch (error) {
      log.VKCoreLogger.getLogger().error(`Search results of the type ${type} can't be shown: `, error);
    }
  }
}
