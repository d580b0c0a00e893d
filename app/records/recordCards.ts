import { batch, observableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import type { ContextualAction } from '../layout/contextualAction.ts';
import { fillCard } from '../templates/fillList.ts';
import { ListsOfValues } from '../templates/listsOfValues.ts';
import {
  getLovFields,
  populateLovDataIntoListTemplate,
  updateSyncStatusForList,
} from '../templates/rowTemplateUtils.ts';
import { readSyncStatus } from '../templates/syncStatus.ts';
import { type ItemTemplate, keyOf, makeItem, replaceItems, type TemplateItem } from '../templates/templateItem.ts';
import { RecordPictures } from './recordPictures.ts';

/** Whose cards they are, and how they look. */
export interface CardPlan {
  readonly stateId: string;
  readonly objectName: string;
  /** The type that has their lists of values, where that is another. */
  readonly lovObjectName?: string;
  readonly template: ItemTemplate;
  readonly actions?: readonly ContextualAction[];
}

const keyOfRow = (row: model.Row) => String(row.getPrimaryKeyValue());

/** Rows are changed in place, and the server mostly repeats what the device said: only their values tell what is new. */
const contentOf = (row: model.Row) => JSON.stringify([row.currentValues, row.isFavorite()]);

/**
 * The cards of a list, with the meanings of their codes, their marks of waiting writes and their pictures. A record keeps
 * its card wherever it moves, and so the focus and the user's place stay with it.
 */
export class RecordCards {
  readonly items = observableArray<TemplateItem>();

  readonly #contents = new WeakMap<TemplateItem, string>();
  readonly #pictures: RecordPictures;
  readonly #lovObjectName: string;
  readonly #unsubscribers: readonly (() => void)[];

  constructor(private readonly plan: CardPlan) {
    const { stateId, objectName, lovObjectName = objectName, template } = plan;
    this.#lovObjectName = lovObjectName;
    this.#pictures = new RecordPictures(stateId, objectName, this.items);
    this.#unsubscribers = [
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        (transactions) => updateSyncStatusForList(this.items, transactions, objectName),
      ),
      ...getLovFields(template).map((field) =>
        state.follow(
          ({ lov }) => lov[lovObjectName]?.[field.name]?.data,
          () => populateLovDataIntoListTemplate(this.items, field, state.store.getState().lov[lovObjectName]),
        ),
      ),
    ];
  }

  /** Shows these rows and no others. */
  show(rows: readonly model.Row[]): void {
    const held = new Map(this.items.peek().map((card) => [keyOf(card), card]));
    this.#place([], rows, held);
  }

  /** Shows these rows after those that it has. */
  add(rows: readonly model.Row[]): void {
    this.#place(this.items.peek(), rows, new Map());
  }

  end(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
  }

  #place(before: readonly TemplateItem[], rows: readonly model.Row[], held: Map<string, TemplateItem>): void {
    const source = this.#sourceIn(state.store.getState());
    batch(() => {
      const cards = rows.map((row) => {
        const card = held.get(keyOfRow(row)) ?? makeItem(this.plan.template);
        held.delete(keyOfRow(row));
        const content = contentOf(row);
        if (this.#contents.get(card) !== content) fillCard(card, row, source);
        this.#contents.set(card, content);
        return card;
      });
      replaceItems(this.items, [...before, ...cards]);
    });
    void this.#pictures.load();
  }

  #sourceIn({ lov, ptq }: state.State) {
    const { objectName: objectType, actions = [] } = this.plan;
    const statuses = readSyncStatus(ptq.transactions?.data, objectType);
    return { objectType, actions, statuses, lovs: new ListsOfValues(lov[this.#lovObjectName]) };
  }
}
