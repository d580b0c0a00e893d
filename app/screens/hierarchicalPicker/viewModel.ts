/*
 * Connects the page of a tree to a TreePicker. Opening the screen loads the card templates, builds
 * the picker and publishes it in an observable, from which the computed values derive the cards,
 * path, filter and status. Until then they fall back to empty lists and a waiting status. User
 * actions go the other way: the handlers pass them to the current picker, or to the inherited
 * toggle when a card is selected. The screen and the picker share one selection, which the
 * "Selected" filter lists.
 */
import { computed, observable } from 'kxs/kxobservable';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/picker.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { withCheckMark } from '../../records/choosers.ts';
import { explainMissing } from '../../records/list/missingRecords.ts';
import { parkedRow, pickedFor } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { debounce } from '../../shell/debounce.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { ItemTemplate, TemplateItem } from '../../templates/templateItem.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { drawingTime, PickerScreen } from '../picker/pickerScreen.ts';
import { type Level, type TreeFilter, TreePicker } from './treePicker.ts';
import { findTree } from './trees.ts';
import './styles.css';

type TextKey = KeyOf<typeof say>;

/** Labels of a tree: for the screen, for the top level, and for a single item. */
const labelKeys: Readonly<Record<string, readonly [title: TextKey, top: TextKey, one: TextKey] | undefined>> = {
  Industry: ['labels.industry', 'labels.industry', 'labels.industry'],
  Organization: ['labels.organization', 'labels.organization', 'labels.organization'],
  Category: ['labels.category', 'labels.category', 'labels.category'],
};
const productLabelKeys = ['related.Products', 'products.CATALOG', 'labels.product'] as const;

const filterLabels: Readonly<Record<TreeFilter, TextKey>> = {
  All: 'labels.ALL',
  My: 'labels.MY_TERRITORY',
  Selected: 'picker.SELECTED',
};

async function findTemplate(objectName: string | undefined): Promise<ItemTemplate | undefined> {
  // A tree may lack groups or items. Without a template, the picker creates no list for that part.
  if (!objectName) return undefined;
  const [template] = await getLayout(objectName, ViewTypes.PICKER);
  // An empty layout ends up here too, since a missing template has no kind. The error rejects the
  // opening before a picker exists.
  if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('The layout has no card');
  return template;
}

/** Lets the user pick a product or a class from nested groups. The router creates a new instance for each visit. */
export default class HierarchicalPickerViewModel extends PickerScreen<'hierarchicalPicker'> {
  /** Undefined until the screen is configured. */
  readonly tree = observable<TreePicker | undefined>(undefined);

  /**
   * Fields are initialised in order: the category has to come before the label keys, and those
   * before the header and button texts that read them.
   */
  readonly #category = pickedFor.peek(this.routerState.parentStateId)?.category;
  /**
   * A missing category becomes the text "undefined", which has no entry, so the product labels
   * apply.
   */
  readonly #labelKeys = labelKeys[String(this.#category)] ?? productLabelKeys;
  readonly slimHeaderProps = {
    objectName: this.routerState.objectName,
    primaryAction: { icon: 'chevron_left' },
    title: say(this.#labelKeys[0]),
  };
  readonly addButtonText = say('labels.ADD_OBJECT_LABEL', toMidSentence(say(this.#labelKeys[2])));

  /**
   * Undefined while there is a render state, which also turns off the skeletons and the missing
   * panel.
   */
  readonly status = computed(() => (this.renderState.value ? undefined : (this.tree.value?.status.value ?? 'waiting')));
  readonly groupObs = computed(() => this.tree.value?.groups?.cards.items.value ?? []);
  readonly itemObs = computed(() => this.tree.value?.items?.cards.items.value ?? []);
  /**
   * A single card in either list is enough to suppress the skeletons.
   */
  readonly showsSkeletons = computed(
    () => this.status.value === 'waiting' && this.groupObs.value.length + this.itemObs.value.length === 0,
  );
  /**
   * Only the items matter here, since the picker itself keeps requesting groups until all are
   * loaded.
   */
  readonly rest = computed(() => this.tree.value?.items?.restStatus.value ?? '');
  /** Path to the visible level. Empty at the top level. */
  readonly breadcrumbItems = computed(() => {
    const levels = this.tree.value?.levels.value ?? [];
    // The top level is part of the path, so one opened group gives two entries and a way back.
    // Selected records belong to no level, so their path is hidden while the picker keeps its
    // levels.
    return levels.length > 1 && this.tree.value?.filter.value !== 'Selected' ? levels : [];
  });
  readonly filterItems = computed((): readonly TreeFilter[] => {
    const canSelect = this.mode === 'multi' && this.selectedCount.value > 0;
    // With two records selected in multi mode, the product tree offers All, My and Selected, while
    // class codes offer only Selected.
    return [...(this.#tree.showFilters ? (['All', 'My'] as const) : []), ...(canSelect ? (['Selected'] as const) : [])];
  });
  readonly filterLabel = computed(() => say(filterLabels[this.tree.value?.filter.value ?? 'My']));

  readonly missingPanel = computed(() => {
    const [status, tree] = [this.status.value, this.tree.value];
    const isSearch = tree?.levels.value.at(-1)?.kind === 'search';
    // A single filter leaves nothing to switch to.
    const hasOtherSearches = this.filterItems.value.length > 1;
    const panel = status && explainMissing({ status, isSearch, findsAllStored: true, hasOtherSearches });
    // The picker's filter starts as "My" even in trees that don't send it to the server, so the
    // tree has to be checked too.
    const isTerritory = this.#tree.showFilters && tree?.filter.value === 'My';
    // This comes before the texts are dropped below, so the territory message also appears outside
    // a search.
    if (panel?.type === 'nosearchresults' && isTerritory)
      return { ...panel, message: 'list.NOT_FOUND_IN_TERRITORY_MESSAGE' } as const;
    if (!panel || isSearch) return panel;
    // The texts for lists of records don't fit groups.
    return { type: panel.type, ...(panel.canRetry && { canRetry: panel.canRetry }) };
  });

  get #tree() {
    // For types without a tree this returns a new object on each access, so don't compare results
    // by identity.
    return findTree(this.routerState.objectName);
  }

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    callPageElement('askCorvane', 'hide');
    void this.focusSearch(visit, page);
    const { objectName, parentObjectName, parentStateId } = this.routerState;
    const tree = this.#tree;
    const [group, item] = await Promise.all([findTemplate(tree.groupResource), findTemplate(tree.itemResource)]);
    // The visit may end while the templates load. Stopping here avoids creating a picker and
    // subscriptions for a screen that was left.
    if (visit.isOver) return;
    // The picker keeps this context for all its queries, so the row is read once per visit. A
    // parked row takes precedence over the current one.
    const context = {
      objectName,
      parentObjectName,
      row: parkedRow.peek(parentStateId) ?? getCurrentRow(),
      category: this.#category,
      industryClasses: getUserProfileOption('WQK_INDUSTRY_CLASS_CATEGORY') ?? undefined,
    };
    const [, top] = this.#labelKeys;
    const plan = { stateId: visit.stateId, tree, context, selection: this.selection, templates: { group, item } };
    const picker = new TreePicker({ ...plan, top: { label: say(top), name: 'top' } }, () => this.display.toTop());
    // The new last entry has to be drawn before the page can scroll to it.
    const showPathSoon = debounce(() => this.#showPath(page), drawingTime);
    // Subscribing before the start lets the first level trigger the scrolling too. The
    // subscription returns its own clean-up function, which runs with the others when the visit
    // ends.
    visit.onEnd(
      () => picker.end(),
      () => showPathSoon.cancel(),
      picker.levels.subscribe(() => showPathSoon()),
    );
    picker.start();
    // Published after the start, so the page never sees a picker without levels.
    this.tree.value = picker;
    this.attach(
      visit,
      page,
      [picker.groups, picker.items].flatMap((list) => list ?? []),
    );
    announce(say('picker.CHOOSE', toMidSentence(this.slimHeaderProps.title)));
    checkAndDisableCopyPaste();
  }

  /** Scrolls to the end of the path, which is the visible level. */
  #showPath(page: HTMLElement | undefined): void {
    page?.querySelector('.picker-path')?.lastElementChild?.scrollIntoView({ block: 'nearest', inline: 'end' });
  }

  protected override search(text: string): void {
    // The picker trims the text and ignores a repeated search, so unchanged text causes no new
    // request.
    this.tree.peek()?.search(text);
  }

  readonly toggleFilter = (): void => {
    const tree = this.tree.peek();
    if (!tree) return;
    logGesture(Constants.PICKER_SHOW_FILTER);
    openActionSheet({
      title: say('picker.SHOW'),
      items: this.filterItems
        .peek()
        .map((filter) => withCheckMark({ filter, label: say(filterLabels[filter]) }, filter === tree.filter.peek())),
      callback(choice) {
        logGesture(Constants.PICKER_HIDE_FILTER);
        // Closing the sheet without a choice keeps the filter. Choosing the checked one again
        // reopens the current level.
        if (choice) tree.toggleFilterItem(choice.filter);
      },
    });
  };

  readonly tryAgain = () => this.tree.peek()?.tryAgain();

  /**
   * Selects the group itself, whereas drilling down shows its contents.
   */
  readonly selectGroup = (event: Event, { data }: { readonly data: TemplateItem }): void => {
    event.preventDefault();
    this.toggle(this.tree.peek()?.groups, data);
  };

  readonly selectItem = (event: Event, { data }: { readonly data: TemplateItem }): void => {
    event.preventDefault();
    this.toggle(this.tree.peek()?.items, data);
  };

  readonly handleDrillDown = (event: Event, { data }: { readonly data: TemplateItem }): void => {
    event.preventDefault();
    this.tree.peek()?.handleDrillDown(data);
  };

  /**
   * The level must be the same object that the path provided, since the picker finds it by
   * identity and ignores a copy.
   */
  readonly breadcrumbItemClick = (_event: Event, { data }: { readonly data: Level }): void => {
    this.tree.peek()?.breadcrumbItemClick(data);
  };
}
