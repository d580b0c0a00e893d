/*
 * Prepares one item of a record's child collection for display and keeps it current while the
 * screen is open. Opening finds the parent row, loads the entity and the layout, writes the item's
 * values into the layout's sections and then publishes them. After that, followers of the store
 * write newer values into the same sections. The item itself isn't stored: it is looked up in the
 * parent row whenever it is needed. The router state carries the scroll offset, the store key and
 * the last row over to the next visit.
 */
import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, model, state } from 'vkcore';
import { say } from '../../i18n/recordSummary.ts';
import type { PrimaryActionSelectionDetail } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import type { ItemActionDetail } from '../../kestrix-composites/kx-vkm/info-card/index.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { isDrilldownDisabled } from '../../layout/expressions.ts';
import type { CardSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { getChildLayout, getEntityDetails, ViewTypes } from '../../layout/viewConstructor.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { type ChosenAction, handleAction } from '../../recordActions/handleAction.ts';
import { fetchDependentLists } from '../../records/dependentLists.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { relationOf } from '../../records/relation.ts';
import { receiveCreatedRecord } from '../../records/saving/createdRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { findDetailKey } from '../../records/shownRecord.ts';
import { announce } from '../../shell/accessibility.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { getContextualActionsToBeRendered } from '../../templates/contextualActions.ts';
import { populateRowDataIntoDetailTemplates } from '../../templates/fill/fillDetail.ts';
import { findItemUsingKey, getLovFieldsForSummary } from '../../templates/findItems.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { fieldsOf } from '../../templates/templateItem.ts';
import { setAvatarForField } from '../../templates/values/avatars.ts';
import { showFlagAsText } from '../../templates/values/flagFacts.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findPictureKey } from '../summary/pictures.ts';
import { SummaryScroller } from '../summary/summaryScroller.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/header-card/index.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';
import '../summary/styles.css';

const { DETAIL_CONTEXT_ACTION, DETAIL_CONTEXT_ITEM_ACTION } = model.UserActionType;

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  scrollOffset: number;
  /** Key of the store's entry that has the record. The previous screen shows the same entry. */
  recordKey: string | undefined;
  /** The latest version of the record that had the item. */
  latestRow: model.Row;
}

/**
 * A type guard, so that the head section is known to be a card and its avatarItem can be read when
 * the picture is loaded.
 */
const isCard = (section: FieldSetTemplate): section is CardSection => section.kind === 'card';

/** Shows one item of a record's child collection. The router creates a new instance for each visit. */
export default class ChildDetailViewModel extends RecordScreen<'childDetail', RestorableState> {
  /**
   * Set once per visit. Later changes write new values into the same templates and don't replace
   * this array.
   */
  readonly fieldSetObservable = observable<readonly FieldSetTemplate[]>([]);
  readonly contextualActions = observable<readonly ContextualAction[]>([]);
  readonly translate = say;

  /**
   * The row that contains the item. Once the screen is shown, it is replaced only by a stored row
   * that still has the item.
   */
  parentRow: model.Row | undefined;
  #scroller: SummaryScroller | undefined;

  readonly objectTitle = computed(() => {
    const { name = '', labelSingular: label = '', icon } = this.entity.value ?? {};
    return { name, label, icon };
  });
  /**
   * At most one card. With the sections card A, card B and fields C, the head is A and the others
   * are B and C. While renderState is truthy the head is empty, so nothing is taken out and all
   * three are among the other sections.
   */
  readonly headSections = computed(() =>
    this.renderState.value ? [] : this.fieldSetObservable.value.filter(isCard).slice(0, 1),
  );
  /**
   * Compares by identity, so both lists must be derived from the same section objects.
   */
  readonly otherSections = computed(() =>
    this.fieldSetObservable.value
      .filter((section) => section !== this.headSections.value[0])
      .map((section) => fieldsOf(section).map(showFlagAsText)),
  );

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  /** Called when the user taps a phone number, an address, or another record that the item refers to. */
  readonly itemAction = ({ detail }: CustomEvent<ItemActionDetail | null>): void => {
    const { parentRow } = this;
    if (!detail || !parentRow) return;
    const { childObject } = this.routerState;
    // A detail with an action runs that action on the parent row. Without one, the tap is treated
    // as a request to open the record that the item refers to.
    if ('action' in detail) {
      logGesture(DETAIL_CONTEXT_ITEM_ACTION, detail.action.value);
      this.#runAction(detail.action, parentRow);
      return;
    }
    const { targetEntity = '', fieldMapping = [], disableDrilldown } = detail.props ?? {};
    const sourceKey = fieldMapping[0]?.sourceKey;
    // The first mapping names the item's field that holds the key of the other record. If that
    // field is empty, there is nothing to open.
    if (!sourceKey || isEmpty(this.#item[sourceKey])) return;
    if (isDrilldownDisabled(disableDrilldown, parentRow, this.#item)) return;
    const relation = { name: targetEntity, props: { targetEntity, fieldMapping }, createAccess: false };
    handleNavigation(Constants.NAVIGATION_ACTION_SELECTOR, targetEntity, parentRow, DETAIL_CONTEXT_ACTION, {
      relatedObject: relationOf(relation),
      childObject,
    });
  };

  readonly primaryActionHandler = ({ detail }: CustomEvent<PrimaryActionSelectionDetail | null>): void => {
    if (!detail?.action || !this.parentRow) return;
    const { objectName, childObject } = this.routerState;
    const { name: ACTION } = detail.action;
    // The gesture is logged before the action runs, so it is logged even if the action then
    // changes nothing.
    logGesture(DETAIL_CONTEXT_ITEM_ACTION, objectName, { childObjectName: childObject.name, ACTION });
    // The item was deleted or marked. Its record's page shows the result.
    if (this.#runAction(detail.action, this.parentRow) === true) this.back();
  };

  protected override open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    return this._configureAndShowDetailPage(visit, page);
  }

  /**
   * Runs at the end of a visit. If the page was never shown, the offset is saved as 0, and
   * latestRow stays as it was if no row had been found.
   */
  protected override close(): void {
    this.routerState.scrollOffset = this.#scroller?.offset ?? 0;
    if (this.parentRow) this.routerState.latestRow = this.parentRow;
  }

  async _configureAndShowDetailPage(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { objectName, childObject, scrollOffset = 0 } = this.routerState;
    const { name: childName } = childObject;
    const { stateId } = visit;
    receiveCreatedRecord(stateId, objectName);
    // Closing the screen sets latestRow, so a value here means that the user has been on this
    // screen before.
    const isReturn = this.routerState.latestRow !== undefined;
    // Must come before the requests below: it sets parentRow, and #item, which is passed to
    // getChildLayout, reads it.
    const openedRow = this.#findRecord();
    const [entity, sections] = await Promise.all([
      getEntityDetails(objectName, childName),
      getChildLayout(objectName, childName, ViewTypes.DETAIL, openedRow, this.#item),
    ]);
    // The user may have left while the layout was loading. Nothing may be followed or published
    // for a visit that is over.
    if (visit.isOver) return;
    this.entity.value = entity;

    // Can run any number of times. It reads parentRow and #item anew, so the followers below just
    // call it after a change.
    const show = () => {
      const { parentRow = openedRow } = this;
      const item = { childName, values: this.#item };
      populateRowDataIntoDetailTemplates(sections, parentRow, state.store.getState().lov, objectName, item);
      // The actions come from the first section. Those of other sections aren't considered.
      const layoutActions = sections[0]?.contextualActions;
      this.contextualActions.value = getContextualActionsToBeRendered(layoutActions, parentRow, this.#item);
    };
    const lovFields = getLovFieldsForSummary(sections);
    visit.followLists(objectName, lovFields, show, childName);
    // Changes are made in place, and also reverted in place if the server refuses them.
    visit.follow(({ row }) => row[`${stateId}-commit`]?.isLoading, show);
    // A row without the item is ignored. Otherwise the fields would go blank when the record is
    // read again with fewer items, or after the item was removed elsewhere.
    visit.follow(
      () => this.#storedRow,
      (row) => {
        if (!row || !this.#findItem(row)) return;
        this.parentRow = row;
        show();
      },
    );
    // The sections are filled before they are published, and the batch announces them together
    // with the contextual actions.
    batch(() => {
      show();
      this.fieldSetObservable.value = sections;
    });
    const { parentRow: row = openedRow } = this;
    // If the item no longer exists, #item returns a new empty object, which isn't in the list, so
    // the index is -1.
    const childIndex = itemsOf(row.currentValues, childName).indexOf(this.#item);
    fetchDependentLists({ objectName, row, childName, childIndex }, lovFields, this.#item);
    // The user may have come from a form whose save is still running.
    if (isReturn) this.#readAgain();
    // The server may have calculated other values, and other users may have changed some.
    visit.onEnd(
      followSent(() => this.#readAgain()),
      followReconnection(() => this.#readAgain()),
    );
    // Not awaited, so that a slow picture doesn't delay scrolling and the announcement. It has to
    // start after the sections are published, because it takes its field from the head section.
    void this.#loadPicture(visit);
    if (page) {
      const scroller = new SummaryScroller(page);
      this.#scroller = scroller;
      visit.onEnd(() => scroller.end());
      scroller.returnTo(scrollOffset);
    }
    announce(say('accessibility.SUMMARY_VIEW', entity.labelSingular));
  }

  /** Empty if the item has been removed in the meantime. */
  get #item(): Values {
    // Looked up on each access, so it follows both a replaced parentRow and changes made in place.
    // Don't keep the result across an await.
    return this.#findItem(this.parentRow) ?? {};
  }

  #findItem(row: model.Row | undefined): Values | undefined {
    const { name, itemKey } = this.routerState.childObject;
    return itemKey && findItemUsingKey(itemsOf(row?.currentValues, name), itemKey);
  }

  /** The record as it was last read or saved, on any screen. */
  get #storedRow(): model.Row | undefined {
    const { recordKey } = this.routerState;
    return recordKey === undefined ? undefined : state.store.getState().detail[recordKey]?.data?.rows[0];
  }

  /**
   * Chooses the row to start with and stores it in parentRow. The stored row wins over the one
   * remembered from the last visit or passed by the previous screen, provided that it still has
   * the item.
   */
  #findRecord(): model.Row {
    const { routerState } = this;
    const openedRow = routerState.latestRow ?? getCurrentRow();
    if (!openedRow) throw new Error('No record was opened');
    // A key found on an earlier visit is kept. If none is found, #storedRow stays undefined and
    // #readAgain does nothing.
    routerState.recordKey ??= findDetailKey(openedRow);
    const stored = this.#storedRow;
    // A record with many items may have been read again with only the first of them.
    this.parentRow = (this.#findItem(stored) && stored) || openedRow;
    return this.parentRow;
  }

  /**
   * Requests the record under the key that #storedRow reads, so the answer reaches the screen
   * through the follower of that row and not through a return value.
   */
  #readAgain(): void {
    const { objectName, recordKey } = this.routerState;
    if (recordKey === undefined || !this.parentRow) return;
    const request = getRouteDefForDetailRow(objectName, this.parentRow.currentValues, 'detail');
    void state.store.dispatch(actions.fetchDetail(recordKey, request));
  }

  /**
   * Shared by both action handlers. The result is handed back because primaryActionHandler leaves
   * the screen when it is exactly true.
   */
  #runAction(action: ChosenAction, parentRow: model.Row) {
    const { objectName, childObject } = this.routerState;
    return handleAction(action, objectName, parentRow, undefined, {
      stateId: this.currentStateId,
      storeType: 'list',
      key: childObject.itemKey?.value,
      childObject,
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular: this.entity.peek()?.labelSingular,
    });
  }

  /**
   * Does nothing if there is no head card, if its avatar field isn't rendered or if the item has
   * no picture key. The picture is read from the store after the request has finished, under the
   * same state ID, child name and key that were requested.
   */
  async #loadPicture({ stateId }: ScreenVisit): Promise<void> {
    const { name, props } = this.routerState.childObject;
    const field = this.headSections.peek()[0]?.avatarItem;
    const key = findPictureKey(this.#item, name, props?.fieldMapping?.[0]?.sourceKey);
    if (!field?.rendered || !key) return;
    await state.store.dispatch(actions.fetchAvatarList(stateId, name, [key]));
    await setAvatarForField(field, state.store.getState().avatars[stateId]?.[name]?.data?.[key]);
  }
}
