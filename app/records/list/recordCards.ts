import { batch, observableArray } from 'kxs/kxobservable';
import { state } from 'vkcore';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { fillCard, type ListSource, type ParentRecord } from '../../templates/fill/fillList.ts';
import { populateLovDataIntoListTemplate } from '../../templates/fill/refreshLovs.ts';
import { readSyncStatus, updateSyncStatusForList } from '../../templates/fill/syncStatus.ts';
import { getLovFields } from '../../templates/findItems.ts';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { type ItemTemplate, keyOf, makeItem, replaceItems, type TemplateItem } from '../../templates/templateItem.ts';
import { awaitTexts, ListsOfValues } from '../../templates/values/listsOfValues.ts';
import { MissedLists } from '../missedLists.ts';
import { RecordPictures } from './recordPictures.ts';
import type { RecordSelection } from './recordSelection.ts';

/** So many cards on each side of the user's place are kept, however long the list is. */
export const maxCardsPerSide = 80;

/** Whose cards they are, and how they look. */
export interface CardPlan {
  readonly stateId: string;
  readonly objectName: string;
  /** The type that has their lists of values, where that is another. */
  readonly lovObjectName?: string;
  readonly template: ItemTemplate;
  readonly actions?: readonly ContextualAction[];
  /** The cards are of the items in a child collection of this record. */
  readonly parent?: ParentRecord;
  /** What of them the user has picked. */
  readonly selection?: RecordSelection;
  /** So many of the first cards get pictures. All of them without this. */
  readonly pictures?: number;
  /** Whose picture a card shows, where that is not its own record. */
  findPictureKey?(card: TemplateItem): string | undefined;
}

/**
 * Rows are changed in place, and the server mostly repeats what the device said: only their values tell what is new. Cards
 * of other items may also depend on their parent.
 */
function contentOf(record: ShownRecord): string | undefined {
  const row = rowOf(record);
  return row && JSON.stringify([row.currentValues, row.isFavorite()]);
}

/**
 * The cards of a list, with the meanings of their codes, their marks of waiting writes and their pictures. A record keeps
 * its card wherever it moves, and so the focus and the user's place stay with it.
 */
export class RecordCards {
  readonly items = observableArray<TemplateItem>();

  readonly #contents = new WeakMap<TemplateItem, string>();
  readonly #pictures: RecordPictures;
  readonly #lovObjectName: string;
  readonly #codes: readonly LayoutField[];
  readonly #missed: MissedLists;
  readonly #unsubscribers: (() => void)[];

  constructor(private readonly plan: CardPlan) {
    const { stateId, objectName, lovObjectName = objectName, template, parent, pictures } = plan;
    const childName = parent?.childName;
    this.#lovObjectName = lovObjectName;
    const findPictureKey = plan.findPictureKey?.bind(plan);
    this.#pictures = new RecordPictures(stateId, childName ?? objectName, this.items, pictures, findPictureKey);
    this.#codes = getLovFields(template);
    this.#missed = new MissedLists(lovObjectName);
    this.#unsubscribers = this.#codes.map((field) =>
      state.follow(
        ({ lov }) => {
          const { data, isLoading } = lov[lovObjectName]?.[childName ? `${childName}.${field.name}` : field.name] ?? {};
          return data ?? isLoading;
        },
        () => {
          this.#fetchMissed();
          populateLovDataIntoListTemplate(this.items, field, this.#lists, childName);
        },
      ),
    );
    // A child item waits with its record.
    if (parent) return;
    this.#unsubscribers.push(
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        (transactions) => updateSyncStatusForList(this.items, transactions, objectName),
      ),
    );
  }

  /** Shows these records and no others. */
  show(records: readonly ShownRecord[]): void {
    const held = new Map(this.items.peek().map((card) => [keyOf(card), card]));
    this.#place([], records, held);
  }

  /** Shows these records after those that it has. */
  add(records: readonly ShownRecord[]): void {
    this.#place(this.items.peek(), records, new Map());
  }

  end(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
  }

  #place(before: readonly TemplateItem[], records: readonly ShownRecord[], held: Map<string, TemplateItem>): void {
    const source = this.#sourceIn(state.store.getState());
    batch(() => {
      const cards = records.map((record, at) => {
        const key = this.#keyOf(record);
        const card = held.get(key) ?? makeItem(this.plan.template);
        // So many come at once only when the user is back at their end.
        if (!held.has(key) && at < records.length - maxCardsPerSide) card.isDrawn.value = false;
        held.delete(key);
        const content = contentOf(record);
        if (!content || this.#contents.get(card) !== content) fillCard(card, record, source);
        if (content) this.#contents.set(card, content);
        return card;
      });
      replaceItems(this.items, [...before, ...cards]);
      this.plan.selection?.showOn(this.items.peek(), this);
    });
    this.#fetchMissed();
    void this.#pictures.load();
  }

  get #lists() {
    return awaitTexts(state.store.getState().lov[this.#lovObjectName]);
  }

  #fetchMissed(): void {
    if (this.items.peek().length > 0) this.#missed.fetch(this.#codes, this.plan.parent?.childName);
  }

  #keyOf(record: ShownRecord): string {
    const row = rowOf(record);
    const { template } = this.plan;
    const keyName = 'itemKey' in template && template.itemKey?.name;
    return String(row ? row.getPrimaryKeyValue() : ((keyName && record.currentValues[keyName]) ?? ''));
  }

  #sourceIn({ ptq }: state.State): ListSource {
    const { objectName: objectType, actions = [], parent } = this.plan;
    const lovs = new ListsOfValues(this.#lists);
    if (parent) return { objectType, actions, lovs, parent };
    return { objectType, actions, lovs, statuses: readSyncStatus(ptq.transactions?.data, objectType) };
  }
}
