import { computed, observable } from 'kxs/kxobservable';
import { model, type state } from 'vkcore';
import { RecordList } from '../../records/list/recordList.ts';
import type { RecordSelection } from '../../records/list/recordSelection.ts';
import { listSource, memorySource } from '../../records/list/rowSource.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { ItemTemplate, TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import { getQuery, type Tree, type TreeContext, type TreeQuery } from './trees.ts';

const { PICKER_FILTER_ALL_ACTION, PICKER_FILTER_MY_ACTION, PICKER_FILTER_SELECTED_ACTION, PICKER_SEARCH_ACTION } =
  model.UserActionType;

/** A level of the tree: the top, an opened group, or the results of a search. */
export interface Level {
  readonly label: string;
  /** Name in the usage log. */
  readonly name: string;
  readonly kind: TreeQuery['kind'];
  readonly group?: model.Row;
  readonly searchText?: string;
}

export interface TreePlan {
  readonly stateId: string;
  readonly tree: Tree;
  readonly context: TreeContext;
  readonly selection: RecordSelection;
  readonly templates: { readonly group: ItemTemplate | undefined; readonly item: ItemTemplate | undefined };
  readonly top: Pick<Level, 'label' | 'name'>;
}

/** "My" shows only products of the user's own territory. */
export type TreeFilter = 'My' | 'All' | 'Selected';

const gestures = {
  All: PICKER_FILTER_ALL_ACTION,
  My: PICKER_FILTER_MY_ACTION,
  Selected: PICKER_FILTER_SELECTED_ACTION,
};

/** Rows are lower than the cards of other lists. */
const windowSizes = { rowHeight: 60, rowsPerStep: 15, rowsPerRequest: 29, rowsBefore: 15 };

/** Shows one level of a tree at a time, with its groups and items. */
export class TreePicker {
  readonly groups: RecordList | undefined;
  readonly items: RecordList | undefined;
  readonly levels = observable<readonly Level[]>([]);
  readonly filter = observable<TreeFilter>('My');

  /** Combined status of groups and items. If one list has records, they are shown while the other is still loading. */
  readonly status = computed((): state.Verdict => {
    const statuses = this.#lists.map((part) => part.status.value);
    const found = (['shown', 'waiting', 'failed', 'unknown'] as const).find((status) => statuses.includes(status));
    return found ?? 'empty';
  });

  /** The last filter other than "Selected". */
  #lastTreeFilter: TreeFilter = 'My';
  readonly #lists: readonly RecordList[];
  readonly #unsubscribe: () => void;

  /** `onRestart` is called when another level is shown. */
  constructor(
    private readonly plan: TreePlan,
    private readonly onRestart: () => void,
  ) {
    const { stateId, tree, selection, templates } = plan;
    const createList = (objectName: string | undefined, template: ItemTemplate | undefined) =>
      objectName && template ? new RecordList({ stateId, objectName, template, selection, windowSizes }) : undefined;
    this.groups = createList(tree.groupResource, templates.group);
    this.items = createList(tree.itemResource, templates.item);
    this.#lists = [this.groups, this.items].flatMap((part) => part ?? []);
    // Items come after the groups, so all groups have to be loaded.
    this.#unsubscribe = this.groups?.cards.items.subscribe(() => this.groups?.reachedEnd()) ?? (() => {});
  }

  start(): void {
    this.#show([{ ...this.plan.top, kind: 'parentQuery' }]);
  }

  end(): void {
    this.#unsubscribe();
    for (const part of this.#lists) part.end();
  }

  /** Opens a group unless it is known to be empty. */
  handleDrillDown(card: TemplateItem): void {
    const group = this.groups?.findRow(card.itemKey);
    if (!group) return;
    const name = String(group.get('ProductGroupName') ?? '');
    logGesture(Constants.PICKER_DRILLDOWN, this.plan.context.objectName, { childObjectName: name });
    if (group.get('ChildCount') === 0) return;
    const label = String(card.primaryItem?.value?.peek() ?? name);
    this.#goTo([...this.levels.peek(), { label, name, kind: 'childQuery', group }]);
  }

  breadcrumbItemClick(level: Level): void {
    const index = this.levels.peek().indexOf(level);
    if (index < 0) return;
    const { objectName } = this.plan.context;
    logGesture(Constants.PICKER_BREADCRUMB_SELECTION, objectName, { breadcrumb: level.name });
    this.#goTo(this.levels.peek().slice(0, index + 1));
  }

  /** Searches the whole tree. An empty text restores the level from before the search. */
  search(searchText: string): void {
    const text = searchText.trim();
    const levels = this.levels.peek();
    const searchIndex = levels.findIndex(({ kind }) => kind === 'search');
    const levelsBeforeSearch = searchIndex < 0 ? levels : levels.slice(0, searchIndex);
    if (text === (levels[searchIndex]?.searchText ?? '')) return;
    if (text) logGesture(PICKER_SEARCH_ACTION, this.plan.context.objectName);
    this.#goTo(
      text
        ? [...levelsBeforeSearch, { label: `“${text}”`, name: 'search', kind: 'search', searchText: text }]
        : levelsBeforeSearch,
    );
  }

  toggleFilterItem(filter: TreeFilter): void {
    logGesture(gestures[filter], this.plan.context.objectName);
    this.filter.value = filter;
    if (filter !== 'Selected') this.#lastTreeFilter = filter;
    this.#show(this.levels.peek());
  }

  tryAgain(): void {
    for (const part of this.#lists) part.tryAgain();
  }

  /**
   * Opens a level. If only the selected records are shown, returns to the previous filter, since those have no levels.
   */
  #goTo(levels: readonly Level[]): void {
    this.filter.value = this.#lastTreeFilter;
    this.#show(levels);
  }

  #show(levels: readonly Level[]): void {
    this.levels.value = levels;
    const level = levels.at(-1);
    if (level && this.groups) this.#open(this.groups, level, 'group');
    if (level && this.items) this.#open(this.items, level, 'item');
    this.onRestart();
  }

  #open(list: RecordList, { kind, group, searchText }: Level, part: TreeQuery['part']): void {
    const { stateId, tree, context, selection } = this.plan;
    const objectName = (part === 'group' ? tree.groupResource : tree.itemResource) ?? '';
    const filter = this.filter.peek();
    if (filter === 'Selected') {
      list.open(memorySource(() => selection.rows.filter((row) => row._getResourceName() === objectName)));
      return;
    }
    const isTop = kind === 'parentQuery';
    // In a tree with groups, the top level has no items.
    if (isTop && part === 'item' && this.groups) {
      list.open(memorySource(() => []));
      return;
    }
    const treeQuery = { kind: isTop && !this.groups ? 'childQuery' : kind, part, group, searchText } as const;
    const { name, params } = getQuery(tree, context, treeQuery);
    const request = {
      objectName,
      query: { name, params: { ...params, ...(tree.showFilters && { FilterByTM: filter === 'My' ? 'Y' : 'N' }) } },
      ...(tree.groupResource === 'categories' && isTop && { row: context.row }),
      useElastic: false,
    };
    list.open(listSource(`${stateId}-${context.objectName}-${part}`, request));
  }
}
