import { batch, observable } from 'kxs/kxobservable';
import { actions, log, type model, state, util } from 'vkcore';
import type { RelatedSection } from '../../layout/layoutTemplate.ts';
import { getEntityDetails, getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import { getPrimaryFieldMapping } from '../../recordActions/handleAction.ts';
import type { Sort } from '../../records/list/listSort.ts';
import { RecordCards } from '../../records/list/recordCards.ts';
import { CurrentFirst, canBeCurrent, findLatestFirst, toCurrentSearch } from '../../records/relatedOrder.ts';
import { relationOf } from '../../records/relation.ts';
import { isDeleted } from '../../records/saving/deletedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { listAppointments } from '../../templates/occurrences.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import type { ItemTemplate } from '../../templates/templateItem.ts';
import { CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY } from '../../vocabulary/limits.ts';
import { PartLoadState } from './partLoadState.ts';

/** Records of another type that belong to the record on the page. Only the first ones have cards. */
export class RelatedRecords {
  /** Undefined while the records are unknown. */
  rows: readonly model.Row[] | undefined;
  readonly loadState = new PartLoadState();
  readonly cards: RecordCards;
  readonly name: string;
  readonly cardType: string | undefined;
  /** False for records that are only created together with others, such as the notes of a call. */
  readonly isCreatable: boolean;
  readonly #key: string;
  readonly #currentFirst: CurrentFirst;
  #parentKey: unknown;
  /** Requests the current records, which may be missing on the first page. Undefined after that. */
  #loadCurrent: (() => void) | undefined;

  constructor(
    private readonly visit: ScreenVisit,
    private readonly parentName: string,
    readonly section: RelatedSection,
    template: ItemTemplate,
    private readonly order: Sort | undefined,
  ) {
    this.name = section.related.name;
    this.#currentFirst = new CurrentFirst(this.name, order);
    this.#key = `${visit.stateId}-${this.name}`;
    this.cardType = 'templateType' in template ? template.templateType : undefined;
    const allActions = 'contextualActions' in template ? (template.contextualActions ?? []) : [];
    this.isCreatable = allActions.some(({ name }) => name === 'create');
    this.cards = new RecordCards({
      stateId: visit.stateId,
      objectName: this.name,
      template,
      // The strip has its own button for this action.
      actions: allActions.filter(({ name }) => name !== 'create'),
      pictures: CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY,
    });
    visit.onEnd(() => this.cards.end());
    for (const key of [this.#key, this.#currentKey]) {
      visit.follow(
        () => this.#findEntry(key),
        () => this.#show(),
      );
    }
    if (this.name === 'appointments') visit.onEnd(followPendingChanges(() => this.#show()));
    this.#show();
  }

  async load(row: model.Row): Promise<void> {
    const { name, parentName, visit } = this;
    this.#parentKey = row.getPrimaryKeyValue();
    const mapping = getPrimaryFieldMapping(relationOf(this.section.related).props?.fieldMapping);
    const request = getRouteDefForRelatedEntity(name, parentName, mapping, row.currentValues);
    const fetch = (key: string, options: Partial<actions.RouteDef>) =>
      state.store.dispatch(actions.fetchRelatedObjects(visit.stateId, key, { ...request, ...options }));
    const { order } = this;
    this.#loadCurrent = order && (() => void fetch(this.#currentKey, toCurrentSearch(request, order)));
    await fetch(this.#key, order ? { elastic: { sort: [order] } } : {});
  }

  get #currentKey(): string {
    return `${this.#key}-current`;
  }

  #findEntry(key: string) {
    return state.store.getState().detail[this.visit.stateId]?.related?.[key];
  }

  /** Returns false if the server may have more records than the device has found. */
  #isComplete({ isFromServer, data }: state.SliceEntry<model.CollectionOfRows>): boolean {
    const isOnlyOnDevice = util.Utility.isLocalPrimaryKey(this.#parentKey) || util.Utility.isInDemoMode();
    return isFromServer || data?.isCachedAnswer || isOnlyOnDevice;
  }

  /** Returns the rows of the first page, and current records that it lacks because there are too many. */
  #findRows(page: model.CollectionOfRows | undefined): readonly model.Row[] | undefined {
    const current = page?.hasMore && this.#findEntry(this.#currentKey)?.data;
    if (!current) return page?.rows;
    return [...page.rows, ...current.rows.filter((row) => !page.hasRow(row) && !isDeleted(row))];
  }

  #show(): void {
    const entry = this.#findEntry(this.#key) ?? {};
    const loadedRows = this.#findRows(entry.data);
    const rows = loadedRows && this.#currentFirst.arrange(listAppointments(loadedRows));
    // The page places each part as soon as it's loaded, and empty ones last. So it must not see a loaded part without
    // its cards.
    batch(() => {
      this.loadState.update(entry, this.#parentKey);
      const { isAwaited, missingReason } = this.loadState;
      this.rows = isAwaited.peek() || missingReason.peek() ? undefined : rows;
      if (!rows) return;
      const { count, isCutOff } = this.section.related;
      if (count) count.value = rows.length;
      if (isCutOff) isCutOff.value = !this.#isComplete(entry);
      // One more than the strip shows, so that it knows that there are more.
      this.cards.show(rows.slice(0, CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY + 1));
    });
    if (!entry.data?.hasMore || !canBeCurrent(this.name)) return;
    const load = this.#loadCurrent;
    this.#loadCurrent = undefined;
    load?.();
  }
}

/** Returns undefined if the user has no access to the related type, or if its records can't be shown as cards. */
export async function prepareRelatedRecords(
  visit: ScreenVisit,
  parentName: string,
  section: RelatedSection,
): Promise<RelatedRecords | undefined> {
  const { related } = section;
  const parts = await Promise.all([
    getLayout(related.name, ViewTypes.LIST),
    getEntityDetails(related.name),
    findLatestFirst(related.name),
  ]).catch((error: unknown) => {
    log.VKCoreLogger.getLogger().error(`Failed to prepare the related list of ${related.name}: `, error);
    return undefined;
  });
  const template = parts?.[0][0];
  if (!parts || !template || visit.isOver) return undefined;
  related.label = related.props.label ?? parts[1].label;
  related.count = observable(0);
  related.isCutOff = observable(false);
  return new RelatedRecords(visit, parentName, section, template, parts[2]);
}
