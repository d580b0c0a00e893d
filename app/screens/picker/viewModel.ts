/*
 * Runs a screen on which the user picks one record or several. Opening first merges records that
 * come back from a form into the selection, then loads entity, layout and filters, and finally
 * starts a `PickerList` and publishes it in `list`. The computed values derive from that list and
 * fall back to undefined or false until it exists. Event handlers read it with `peek`, and the
 * filter and sort handlers do nothing without it. When the screen closes, the list's snapshot goes
 * into the router state, from which the next visit restores filter and search text.
 */
import { computed, observable } from 'kxs/kxobservable';
import { model } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/picker.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import type { HeaderAction } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import {
  getEntityDetails,
  getLayout,
  getSortAttributes,
  getTypeDefinition,
  ViewTypes,
} from '../../layout/viewConstructor.ts';
import { chooseSort, withCheckMark } from '../../records/choosers.ts';
import { protectUnsavedInput } from '../../records/drafts/protectUnsavedInput.ts';
import { ListSort } from '../../records/list/listSort.ts';
import { WayBack } from '../../records/saving/refusedSave.ts';
import { parkedRow, pickedFor } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import { Constants } from '../../vocabulary/index.ts';
import { buildCreateMenu } from '../list/createMenu.ts';
import { createFromPicker, receiveFromForm } from './createFlow.ts';
import { planFilters, selectedRecords } from './filters.ts';
import { PickerList, type PickerSnapshot } from './pickerList.ts';
import { PickerScreen } from './pickerScreen.ts';
import '../../kestrix-composites/kx-vkm/sort-chips/index.ts';
import '../../kestrix-composites/kx-vkm/stored-records/index.ts';

/** Returns the label of the first attribute that `simpleSearch` queries, as a hint for the search field. */
function findSearchHint(type: model.TypeDefinition): string | undefined {
  // Parameters of all list shapes are joined in order and only the first one counts. Without a
  // list shape, query or parameter, `first` is undefined, and so is the hint.
  const shapes = [...type.shapeTypes.values()].filter(({ viewType }) => viewType === 'list');
  const [first] = shapes.flatMap(({ queries }) => queries.get('simpleSearch')?.getParams() ?? []);
  return first && type.getAttribute(first.id)?.label;
}

/** State that is restored when the user returns from a form. */
interface RestorableState {
  /**
   * Undefined on a first visit, and also if the user left before the list was loaded, because
   * `close` reads it from the list.
   */
  snapshot: PickerSnapshot | undefined;
}

/**
 * Lets the user pick records for a field, or connect them with a record. The router creates a new instance for each
 * visit.
 */
export default class PickerViewModel extends PickerScreen<'picker', RestorableState> {
  /** Undefined until the screen is configured. */
  readonly list = observable<PickerList | undefined>(undefined);
  /** Ways to create a record. Empty if there is only one, undefined if the user can't create records. */
  readonly createActions = observable<readonly HeaderAction[] | undefined>(undefined);
  readonly inSentence = toMidSentence;
  readonly #wayBack = new WayBack();

  /**
   * The plus icon depends on `createActions` being defined, not on its length. An empty array is
   * truthy, so one way to create still shows the icon, and only undefined hides it.
   */
  readonly slimHeaderProps = computed(() => {
    const { label: value, labelSingular } = this.entity.value ?? {};
    return {
      objectName: this.routerState.objectName,
      primaryAction: { icon: 'chevron_left' },
      title: { value, labelSingular },
      secondaryAction: this.createActions.value && { icon: 'plus', staysInHeader: true },
    };
  });

  /**
   * A single filter leaves nothing to choose, so one item gives undefined and two give the label.
   * `missingPanel` also relies on this to tell whether other searches exist.
   */
  readonly filterLabel = computed(() => {
    const list = this.list.value;
    return list && list.filterItems.value.length > 1 ? list.filterLabel.value : undefined;
  });
  readonly selectedSort = computed(() => this.list.value?.sort.selectedSortDetails.value);
  readonly canSort = computed(() => this.list.value?.canSort.value ?? false);
  readonly isWaitingForText = computed(() => this.list.value?.isWaitingForText.value ?? false);
  readonly showsStored = computed(() => this.list.value?.showsStored.value ?? false);
  readonly #canShowStored = computed(() => this.list.value?.canShowStored.value ?? false);
  /**
   * Slowness matters here only if stored records can be offered instead, so a slow list without
   * them stays false.
   */
  readonly isSlow = computed(() => this.#canShowStored.value && this.list.value?.records.isSlow.value === true);
  /** True if the server hasn't answered, although the phone may have the records. */
  readonly hasFailed = computed(() => this.#canShowStored.value && this.display.status.value === 'failed');

  /**
   * While the list waits for text, an empty result means nothing yet, so no panel is shown.
   */
  readonly missingPanel = computed(() => {
    if (this.isWaitingForText.value) return undefined;
    const isSearch = Boolean(this.list.value?.searchText.value);
    const panel = this.display.explainMissing({
      isSearch,
      findsAllStored: true,
      showsStored: this.showsStored.value,
      hasOtherSearches: this.filterLabel.value !== undefined,
    });
    // Matches may be missing only because they are all assigned already, which gets its own text.
    // An error keeps its own panel, since it says nothing about what is assigned. Without a panel
    // the result stays undefined, whatever this flag says.
    const isAllAssigned = panel?.type !== 'error' && this.list.value?.isAllAssigned.value;
    return panel && isAllAssigned ? { ...panel, title: 'list.ADDED_TITLE', message: 'list.ADDED_MESSAGE' } : panel;
  });

  /**
   * The order matters: returned records join the selection before anything is loaded, and the list
   * is started before it is published, so that whatever observes `list` first sees it with its
   * filter and text.
   */
  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    callPageElement('askCorvane', 'hide');
    // The form of a new record must find its picker again, even if the phone ends the app in the meantime.
    const purpose = pickedFor.peek(this.routerState.parentStateId);
    protectUnsavedInput(visit, this.#wayBack, () => ({ isUnsaved: false, title: '', pickedFor: purpose }));
    const returned = receiveFromForm(visit.stateId);
    this.selection.add(returned?.previouslyPicked ?? []);
    if (returned?.newlyPicked) this.selection.add([returned.newlyPicked]);
    // In single mode the record just created is the answer, so the pick is completed without
    // loading a list.
    if (returned?.newlyPicked && this.mode === 'single') {
      this.addSelected();
      return;
    }
    const { snapshot: lastSnapshot, typedName = '' } = this.routerState;
    // After a record was created, the list shows the selection with an empty search, so that the
    // new record can be seen among the picked ones. Otherwise the last snapshot applies. The empty
    // text is not nullish, so it also wins over `typedName`: with 'Ann' typed before, the search
    // is '' after creating, but 'Ann' on a first visit.
    const snapshot = returned?.newlyPicked ? { filter: selectedRecords(), searchText: '' } : lastSnapshot;
    const searchText = snapshot?.searchText ?? typedName;
    this.searchText.value = searchText;
    // Only a first visit moves the focus to the search field. It isn't awaited, so loading begins
    // at once.
    if (!snapshot) void this.focusSearch(visit, page);
    const list = await this.#loadList(visit);
    // The user may have left during the load. Going on would start a list and register its end for
    // a visit that is already over.
    if (visit.isOver) return;
    visit.onEnd(() => list.end());
    list.start({ filter: snapshot?.filter, searchText });
    this.list.value = list;
    this.attach(visit, page, [list.records]);
    // `#loadList` has set the entity by now. Earlier, the announcement would have no label.
    announce(say('picker.CHOOSE', toMidSentence(this.entity.peek()?.label)));
    checkAndDisableCopyPaste();
  }

  protected override close(): void {
    this.routerState.snapshot = this.list.peek()?.snapshot;
  }

  protected override search(text: string): void {
    this.list.peek()?.search(text);
  }

  readonly toggleFilter = (): void => {
    const list = this.list.peek();
    if (!list) return;
    logGesture(Constants.PICKER_SHOW_FILTER, this.routerState.objectName);
    // The check marks are worked out when the sheet opens, so they show the filters as they are at
    // that moment.
    openActionSheet({
      title: say('picker.SHOW'),
      items: list.filterItems.peek().map((filter) => withCheckMark(filter, list.isCurrent(filter))),
      callback: (filter) => list.toggleFilterItem(filter),
    });
  };

  readonly toggleSort = (): void => {
    const list = this.list.peek();
    if (!list) return;
    // Bound because it is passed on as a bare function, which would otherwise lose its list.
    const choose = list.toggleSortItem.bind(list);
    chooseSort(list.sort, this.routerState.objectName, choose, Constants.PICKER_SHOW_SORT);
  };

  readonly toggleSortDirection = () => this.list.peek()?.toggleSortDirection();
  readonly showStored = () => this.list.peek()?.showStored();
  readonly tryAgain = () => this.list.peek()?.records.tryAgain();

  readonly selectItem = (event: Event, { data }: { readonly data: TemplateItem }): void => {
    event.preventDefault();
    // In single mode a successful toggle also completes the pick. In other modes the user goes on
    // selecting.
    if (this.toggle(this.list.peek()?.records, data) && this.mode === 'single') this.addSelected();
  };

  readonly onCreate = (): void => {
    const { currentStateId: stateId, selection } = this;
    const { objectName, filterItems: assignedItems } = this.routerState;
    logGesture(model.UserActionType.PICKER_CREATE_ACTION, objectName);
    // The picked rows go along to the form, because the next visit has a new instance with its own
    // selection. `open` adds them again from `previouslyPicked`.
    createFromPicker({ stateId, objectName, picked: selection.rows, assignedItems }, this.createActions.peek() ?? []);
  };

  /**
   * Loads in two rounds, because the sort attributes depend on the fields of the template. On the
   * way it fills the search hint, `createActions` and `entity`. The list it returns isn't started
   * yet; `open` does that once it knows the visit goes on.
   */
  async #loadList({ stateId }: ScreenVisit): Promise<PickerList> {
    const { objectName, parentStateId, childObject, filterItems: existing } = this.routerState;
    const field = pickedFor.peek(parentStateId) ?? {};
    const purpose = { row: parkedRow.peek(parentStateId), field, childObject };
    const [entity, [template], filters] = await Promise.all([
      getEntityDetails(objectName),
      getLayout(objectName, ViewTypes.PICKER),
      planFilters(objectName, purpose),
    ]);
    // Also covers a layout without any template. The error rejects `open`, so `list` stays
    // undefined.
    if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('The layout has no card');
    const [type, sortAttributes] = await Promise.all([
      getTypeDefinition(objectName),
      getSortAttributes(objectName, template.fields ?? []),
    ]);
    // Only a field with a filter expression changes the hint. If no label is found, the current
    // hint stays.
    if (field.filterExpression) this.searchHintText.value = findSearchHint(type) ?? this.searchHintText.peek();
    this.createActions.value = await this._checkForCreate(entity, template.contextualActions);
    this.entity.value = entity;
    const { mode, selection } = this;
    const plan = { stateId, objectName, template, mode, selection, purpose, filters, existing };
    // The list gets a callback for scrolling to the top, so it needs no reference to the display.
    return new PickerList(plan, new ListSort(type, sortAttributes), () => this.display.toTop());
  }

  /**
   * Both the entity's access and a layout action named 'create' are required, otherwise the result
   * is undefined. For 'contacts' and 'leads' the actions come from the create menu. Any other
   * object, such as 'accounts', gives an empty array, which still shows the plus icon.
   */
  async _checkForCreate(
    entity: EntityDetails,
    layoutActions: readonly ContextualAction[] = [],
  ): Promise<readonly HeaderAction[] | undefined> {
    const { objectName } = this.routerState;
    if (!entity.createAccess || !layoutActions.some(({ name }) => name === 'create')) return undefined;
    const isPerson = objectName === 'contacts' || objectName === 'leads';
    return isPerson ? (await buildCreateMenu(objectName, entity, layoutActions)).header.actions : [];
  }
}
