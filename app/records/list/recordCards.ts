import { batch, observableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { getContextualActionsToBeRendered } from '../../templates/contextualActions.ts';
import { fillCard, type ListSource, type ParentRecord } from '../../templates/fill/fillList.ts';
import { populateLovDataIntoListTemplate } from '../../templates/fill/refreshLovs.ts';
import { readSyncStatus, updateSyncStatusForList } from '../../templates/fill/syncStatus.ts';
import { getLovFields } from '../../templates/findItems.ts';
import { followPendingCalls } from '../../templates/pendingCalls.ts';
import { itemsOf, rowOf, type ShownRecord } from '../../templates/record.ts';
import { type ItemTemplate, keyOf, makeItem, replaceItems, type TemplateItem } from '../../templates/templateItem.ts';
import { ListsOfValues, markLoadingLists } from '../../templates/values/listsOfValues.ts';
import { listNewNames } from '../../templates/values/pendingNames.ts';
import { DependentLists } from '../dependentLists.ts';
import { UrgentLists } from '../urgentLists.ts';
import { RecordPictures } from './recordPictures.ts';
import type { RecordSelection } from './recordSelection.ts';

/** Number of cards to keep drawn on each side of the user's position, however long the list is. */
export const maxCardsPerSide = 80;

/** Defines which records the cards show, and what they look like. */
export interface CardOptions {
  readonly stateId: string;
  readonly objectName: string;
  /** Type that has the lists of values for the cards. Defaults to `objectName`. */
  readonly lovObjectName?: string;
  readonly template: ItemTemplate;
  readonly actions?: readonly ContextualAction[];
  /** If set, the cards show the items in a child collection of this record. */
  readonly parent?: ParentRecord;
  /** Keeps track of the records that the user has picked. */
  readonly selection?: RecordSelection;
  /** Number of cards, from the first one, that get pictures. Defaults to all. */
  readonly pictures?: number;
  /** Returns the key of the record whose picture a card shows, if that isn't its own record. */
  findPictureKey?(card: TemplateItem): string | undefined;
}

/**
 * Returns a text that changes when a card must be filled again. Includes the day, because cards say "Today". Undefined
 * for child items, whose cards may also depend on their parent.
 */
function contentOf(record: ShownRecord): string | undefined {
  const row = rowOf(record);
  return row && JSON.stringify([row.currentValues, row.isFavorite(), new Date().toDateString(), listNewNames()]);
}

/**
 * Cards of a list, with the texts for their codes, marks for pending writes, and pictures. A record keeps its card when
 * it moves, which preserves the focus and the scroll position.
 */
export class RecordCards {
  readonly items = observableArray<TemplateItem>();

  readonly #contents = new WeakMap<TemplateItem, string>();
  readonly #rows = new WeakMap<TemplateItem, model.Row | undefined>();
  readonly #records = new WeakMap<TemplateItem, ShownRecord>();
  readonly #dependentLists = new DependentLists();
  readonly #pictures: RecordPictures;
  readonly #lovObjectName: string;
  readonly #listFields: readonly LayoutField[];
  /** Fields whose list of values depends on another field. */
  readonly #dependentFields: readonly LayoutField[];
  readonly #urgentLists: UrgentLists;
  readonly #unsubscribers: (() => void)[];

  constructor(private readonly options: CardOptions) {
    const { stateId, objectName, lovObjectName = objectName, template, parent, pictures } = options;
    const childName = parent?.childName;
    this.#lovObjectName = lovObjectName;
    const findPictureKey = options.findPictureKey?.bind(options);
    this.#pictures = new RecordPictures(stateId, childName ?? objectName, this.items, pictures, findPictureKey);
    this.#listFields = getLovFields(template);
    this.#dependentFields = this.#listFields.filter(({ parentLovName }) => parentLovName);
    this.#urgentLists = new UrgentLists(lovObjectName);
    this.#unsubscribers = this.#listFields.map((field) =>
      state.follow(
        ({ lov }) => {
          const { data, isLoading } = lov[lovObjectName]?.[childName ? `${childName}.${field.name}` : field.name] ?? {};
          return data ?? isLoading;
        },
        () => {
          this.#fetchMissingLists();
          populateLovDataIntoListTemplate(this.items, field, this.#lists, childName);
        },
      ),
    );
    this.#unsubscribers.push(
      state.follow(
        ({ lov }) => this.#dependentLists.countLoaded(lov[lovObjectName]),
        () => this.#explainDependentCodes(),
      ),
      followNetwork(() => this.#fetchDependentLists()),
    );
    // Child items are pending together with their record.
    if (parent) return;
    this.#unsubscribers.push(
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        (transactions) => updateSyncStatusForList(this.items, transactions, objectName),
      ),
      followPendingCalls(() => this.#updateActions()),
    );
  }

  /** Shows exactly these records. */
  show(records: readonly ShownRecord[]): void {
    const current = new Map(this.items.peek().map((card) => [keyOf(card), card]));
    this.#updateItems([], records, current);
  }

  /** Adds these records after the existing ones. */
  add(records: readonly ShownRecord[]): void {
    this.#updateItems(this.items.peek(), records, new Map());
  }

  rowOf(card: TemplateItem): model.Row | undefined {
    return this.#rows.get(card);
  }

  end(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
  }

  /** Some actions are unavailable while a call of a server method is pending. */
  #updateActions(): void {
    const { actions } = this.options;
    batch(() => {
      for (const card of this.items.peek()) {
        const row = this.#rows.get(card);
        if (row && actions) replaceItems(card.contextualActions, getContextualActionsToBeRendered(actions, row));
      }
    });
  }

  #updateItems(
    precedingCards: readonly TemplateItem[],
    records: readonly ShownRecord[],
    existing: Map<string, TemplateItem>,
  ): void {
    const source = this.#sourceIn(state.store.getState());
    batch(() => {
      const cards = records.map((record, at) => {
        const key = this.#recordKeyOf(record);
        const card = existing.get(key) ?? makeItem(this.options.template);
        // Draws only the last cards at first if there are many new ones: the user is returning to the end of a long
        // list.
        if (!existing.has(key) && at < records.length - maxCardsPerSide) card.isDrawn.value = false;
        existing.delete(key);
        const content = contentOf(record);
        if (!content || this.#contents.get(card) !== content) fillCard(card, record, source);
        if (content) this.#contents.set(card, content);
        this.#rows.set(card, rowOf(record));
        this.#records.set(card, record);
        return card;
      });
      replaceItems(this.items, [...precedingCards, ...cards]);
      this.options.selection?.showOn(this.items.peek(), this);
    });
    this.#fetchMissingLists();
    this.#fetchDependentLists();
    void this.#pictures.load();
  }

  get #lists() {
    return markLoadingLists(state.store.getState().lov[this.#lovObjectName]);
  }

  #fetchMissingLists(): void {
    if (this.items.peek().length > 0) this.#urgentLists.fetch(this.#listFields, this.options.parent?.childName);
  }

  #fetchDependentLists(): void {
    if (this.#dependentFields.length === 0) return;
    const { parent } = this.options;
    const childName = parent?.childName;
    for (const card of this.items.peek()) {
      const record = this.#records.get(card);
      const row = parent?.row ?? (record && rowOf(record));
      if (!record || !row) continue;
      const values = record.currentValues;
      const childIndex = childName ? itemsOf(row.currentValues, childName).indexOf(values) : undefined;
      const owner = { objectName: this.#lovObjectName, row, childName, childIndex, isPrefetched: true };
      this.#dependentLists.fetch(owner, this.#dependentFields, values);
    }
  }

  /**
   * Fills the cards again when lists of dependent fields have arrived. Uses whole records, because a card doesn't
   * always contain the field on which a list depends.
   */
  #explainDependentCodes(): void {
    const source = this.#sourceIn(state.store.getState());
    batch(() => {
      for (const card of this.items.peek()) {
        const record = this.#records.get(card);
        if (record) fillCard(card, record, source);
      }
    });
  }

  #recordKeyOf(record: ShownRecord): string {
    const row = rowOf(record);
    const { template } = this.options;
    const keyName = 'itemKey' in template && template.itemKey?.name;
    return String(row ? row.getPrimaryKeyValue() : ((keyName && record.currentValues[keyName]) ?? ''));
  }

  #sourceIn({ ptq }: state.State): ListSource {
    const { objectName: objectType, actions = [], parent } = this.options;
    const lovs = new ListsOfValues(this.#lists);
    if (parent) return { objectType, actions, lovs, parent };
    return { objectType, actions, lovs, statuses: readSyncStatus(ptq.transactions?.data, objectType) };
  }
}
