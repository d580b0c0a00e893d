import { computed, observableArray, type ReadonlyObservable } from 'kxs/kxobservable';
import { actions, type model, services, state } from 'vkcore';
import type { ChildSection } from '../../layout/layoutTemplate.ts';
import type { ChildObject } from '../../navigation/navigationParameters.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import { getPrimaryFieldMapping } from '../../recordActions/handleAction.ts';
import { relationOf } from '../../records/relation.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { getCollectionOfRows, updateRelatedObjectDataforMM } from '../../templates/rowTemplateUtils.ts';
import { fieldsOf, isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';

/** The order that the user has chosen for the whole list of those records. */
export function _getSavedSortPreferences(objectName: string, target: string) {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  const read = (end: string) => preferences.getPreference(`${objectName}-related-${target}_${end}`);
  const attribute = read('attr');
  if (typeof attribute !== 'string' || attribute === '') return undefined;
  return { sort: [{ attribute, direction: String(read('dir') || 'ascending') }] };
}

/** As many as one answer holds. */
const mostAtOnce = 50;

/** Items of a child collection, as cards. */
interface JoiningItems {
  readonly template: object;
  readonly child: ChildObject;
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  /** The record with the items, as it is now. */
  findRow(): model.Row | undefined;
}

/** For a section of a page, once it is filled. */
export const joiningItemsOf = (
  { template, child, items }: ChildSection,
  findRow: JoiningItems['findRow'],
): JoiningItems => ({
  template,
  child: relationOf(child),
  // A page shows only the first of them.
  cards: computed(() => (items?.value ?? []).filter(isTemplateItem).slice(0, mostAtOnce)),
  findRow,
});

/** Shows on cards what the records of one type are that their items name. */
class Partners {
  readonly #links: readonly string[];
  readonly #asked = new Set<unknown>();
  readonly #answers = new Map<string, readonly model.Row[]>();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly items: JoiningItems,
    private readonly target: string,
  ) {
    this.#links = fieldsOf(items.template).flatMap(({ isM2MRelatedObjectField, props }) =>
      isM2MRelatedObjectField && props?.targetEntity === target ? (props.sourceKey ?? []) : [],
    );
    // Its codes can arrive before the meanings.
    visit.follow(
      ({ lov }) => lov[target],
      () => this.#show(),
    );
  }

  /** To be called when cards have come, or have become those of other items. */
  update(): void {
    this.#show();
    const { cards, child, findRow } = this.items;
    const shown = new Map(cards.peek().map(({ itemKey }) => [itemKey?.value?.peek(), itemKey?.name ?? '']));
    const [name = ''] = shown.values();
    const values = findRow()?.getCurrentValues() ?? {};
    const wanted = itemsOf(values, child.name).filter(
      (item) =>
        shown.has(item[name]) && this.#links.some((link) => !isEmpty(item[link]) && !this.#asked.has(item[link])),
    );
    for (const item of wanted) for (const link of this.#links) this.#asked.add(item[link]);
    for (let at = 0; at < wanted.length; at += mostAtOnce) this.#ask(values, wanted.slice(at, at + mostAtOnce));
  }

  #ask(values: Values, items: readonly Values[]): void {
    const { visit, objectName, target } = this;
    const { name, props } = this.items.child;
    const { stateId } = visit;
    const key = [stateId, target, name, ...this.#links.map((link) => items[0]?.[link])].join('-');
    visit.follow(
      ({ detail }) => detail[stateId]?.related?.[key]?.data,
      (answer) => {
        this.#answers.set(key, getCollectionOfRows(answer));
        this.#show();
      },
    );
    const mapping = props?.targetEntity === target ? getPrimaryFieldMapping(props.fieldMapping) : {};
    // Only the partners of these are wanted, however many the record has.
    const row = { ...values, [name]: { items } };
    const isOwnType = (objectName === 'accounts' || objectName === 'contacts') && target.endsWith('_c');
    const request = {
      ...getRouteDefForRelatedEntity(target, objectName, mapping, row, undefined, undefined, undefined, 'm2m'),
      elastic: _getSavedSortPreferences(objectName, target),
      ...(isOwnType && { useElastic: false }),
    };
    void state.store.dispatch(actions.fetchRelatedObjects(stateId, key, request));
  }

  #show(): void {
    const { target, items } = this;
    const row = items.findRow();
    const partners = [...this.#answers.values()].flat();
    if (!row || partners.length === 0) return;
    const lists = state.store.getState().lov[target];
    updateRelatedObjectDataforMM(partners, lists, observableArray(items.cards.peek()), target, row, items.child.name);
  }
}

/**
 * Items that join the record with others show what those others are. Each is asked for when its item first has a card: a
 * record that was opened from a list gets its items only a moment later, and some are added while people look at it.
 */
export function followPartners(visit: ScreenVisit, objectName: string, items: JoiningItems): void {
  if (!('hasM2MRelatedFields' in items.template)) return;
  const targets = fieldsOf(items.template).flatMap(({ isM2MRelatedObjectField, props }) =>
    isM2MRelatedObjectField ? (props?.targetEntity ?? []) : [],
  );
  const partners = [...new Set(targets)].map((target) => new Partners(visit, objectName, items, target));
  const update = () => {
    for (const each of partners) each.update();
  };
  // A card that becomes another item's has lost what it showed.
  const shown = computed(() => items.cards.value.map(({ itemKey }) => itemKey?.value?.value));
  visit.own(shown.subscribe(update));
  update();
}
