import { computed, observableArray, type ReadonlyObservable } from 'kxs/kxobservable';
import { actions, type model, services, state, util } from 'vkcore';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { ChildSection } from '../../layout/layoutTemplate.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { updateRelatedObjectDataforMM } from '../../templates/fill/afterSync.ts';
import { isEmpty } from '../../templates/record.ts';
import { getCollectionOfRows } from '../../templates/storeSlice.ts';
import { fieldsOf, isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';

/** Returns the sort order that the user has chosen for the full list of related records of a type. */
export function _getSavedSortPreferences(objectName: string, target: string) {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  const read = (suffix: string) => preferences.getPreference(`${objectName}-related-${target}_${suffix}`);
  const attribute = read('attr');
  if (typeof attribute !== 'string' || attribute === '') return undefined;
  return { sort: [{ attribute, direction: String(read('dir') || 'ascending') }] };
}

/** Maximum number of records in an answer. */
const recordsPerRequest = 50;

/** Items of a child collection that refer to other records, and their cards. */
interface LinkItems {
  readonly template: object;
  readonly childName: string;
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  /** Returns the current version of the record that has the items. */
  findRow(): model.Row | undefined;
}

/** Describes the items in a section of a page. Call this after the section is filled. */
export const describeLinkItems = (
  { template, child, items }: ChildSection,
  findRow: LinkItems['findRow'],
): LinkItems => ({
  template,
  childName: child.name,
  // The page shows only the first items.
  cards: computed(() => (items?.value ?? []).filter(isTemplateItem).slice(0, recordsPerRequest)),
  findRow,
});

/** Type of the other records, and the attribute by which items refer to them. */
interface Join {
  readonly target: string;
  readonly targetKey: string;
}

function joinOf({ isM2MRelatedObjectField, props }: LayoutField): Join | undefined {
  const { targetEntity: target, targetKey } = props ?? {};
  return isM2MRelatedObjectField && target && targetKey ? { target, targetKey } : undefined;
}

/**
 * Shows data of other records on the cards of the items that refer to them. Each instance handles one type and one
 * attribute.
 */
class JoinedRecords {
  readonly #requested = new Set<string>();
  readonly #answers = new Map<string, readonly model.Row[]>();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly items: LinkItems,
    private readonly join: Join,
  ) {
    // Codes may arrive before the lists of values that translate them.
    visit.follow(
      ({ lov }) => lov[join.target],
      () => this.#show(),
    );
  }

  /** Call this after the cards have changed to refer to other records. */
  update(): void {
    this.#show();
    const isJoinField = (field: LayoutField) => {
      const { target, targetKey } = joinOf(field) ?? {};
      return target === this.join.target && targetKey === this.join.targetKey;
    };
    const links = this.items.cards.peek().flatMap((card) =>
      fieldsOf(card)
        .filter(isJoinField)
        .map(({ link }) => link?.peek()),
    );
    // The server doesn't know records that exist only on the device.
    const keys = links.filter((link) => !isEmpty(link) && !util.Utility.isLocalPrimaryKey(link)).map(String);
    const newKeys = [...new Set(keys)].filter((key) => !this.#requested.has(key));
    for (const key of newKeys) this.#requested.add(key);
    for (let at = 0; at < newKeys.length; at += recordsPerRequest)
      this.#request(newKeys.slice(at, at + recordsPerRequest));
  }

  #request(keys: readonly string[]): void {
    const { visit, objectName } = this;
    const { target, targetKey } = this.join;
    const { stateId } = visit;
    const key = [stateId, target, this.items.childName, targetKey, keys[0]].join('-');
    visit.follow(
      ({ detail }) => detail[stateId]?.related?.[key]?.data,
      (answer) => {
        this.#answers.set(key, getCollectionOfRows(answer));
        this.#show();
      },
    );
    const isCustomType = (objectName === 'accounts' || objectName === 'contacts') && target.endsWith('_c');
    const route = getRouteDefForRelatedEntity(
      target,
      objectName,
      {},
      undefined,
      undefined,
      undefined,
      undefined,
      'm2m',
    );
    const request = {
      ...route,
      // Selects records by `targetKey`, because the type's relation to them may use another key.
      query: { ...route.query, dynamicParams: [{ id: targetKey, operator: 'in', value: keys.join(',') }] },
      elastic: _getSavedSortPreferences(objectName, target),
      ...(isCustomType && { useElastic: false }),
    };
    void state.store.dispatch(actions.fetchRelatedObjects(stateId, key, request));
  }

  #show(): void {
    const { items } = this;
    const { target } = this.join;
    const row = items.findRow();
    const relatedRows = [...this.#answers.values()].flat();
    if (!row || relatedRows.length === 0) return;
    const lists = state.store.getState().lov[target];
    updateRelatedObjectDataforMM(relatedRows, lists, observableArray(items.cards.peek()), target, row, items.childName);
  }
}

/**
 * Shows data of other records on the cards of items that refer to them. Loads a record as soon as such an item has a
 * card, because items may arrive late, and users may add some.
 */
export function showJoinedRecords(visit: ScreenVisit, objectName: string, items: LinkItems): void {
  const joins = new Map(
    fieldsOf(items.template).flatMap((field) => {
      const join = joinOf(field);
      return join ? [[`${join.target}.${join.targetKey}`, join]] : [];
    }),
  );
  if (joins.size === 0) return;
  const joinedRecords = [...joins.values()].map((join) => new JoinedRecords(visit, objectName, items, join));
  const update = () => {
    for (const each of joinedRecords) each.update();
  };
  // Changes when a card is reused for another item, or when its item refers to another record. The card then has to be
  // filled again.
  const shownLinks = computed(() => items.cards.value.flatMap((card) => fieldsOf(card).map(({ link }) => link?.value)));
  visit.onEnd(shownLinks.subscribe(update));
  update();
}
