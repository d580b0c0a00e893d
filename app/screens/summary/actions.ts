/*
 * Turns events from a record's page into navigation, writes and messages. Handlers that need the
 * record ask `findSubject` when the event arrives and stop if there is none. An event may concern
 * the record itself or an entry on one of its cards, and cards come in two kinds: a child
 * collection is addressed through the parent row and a `childObject`, while a related record needs
 * its own row, looked up by key among the subject's related rows. Chosen actions pass through
 * `primaryActionHandler`, which sends them to the card, the record or the appointment series. The
 * `stateId` ties the writes to the record's entry in the store.
 */
import { unwrap } from 'kxs/kxobservable';
import { model, state } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import type { RespondDetail } from '../../kestrix-composites/kx-vkm/aggregation/index.ts';
import type { CardButtonActionDetail } from '../../kestrix-composites/kx-vkm/card/index.ts';
import type {
  StripContextualActionDetail,
  StripItemSelectionDetail,
  StripTitle,
  StripToggleDetail,
} from '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import type { PrimaryActionSelectionDetail } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import type { ItemActionDetail } from '../../kestrix-composites/kx-vkm/info-card/index.ts';
import type { ToggleObjectiveDetail } from '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import { openWebLink } from '../../kestrix-composites/kx-vkm/shared/externalLinks.ts';
import { isDrilldownDisabled } from '../../layout/expressions.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { toNewsLink } from '../../navigation/newsLink.ts';
import { isManyToMany } from '../../navigation/recordFacts.ts';
import {
  type ChosenAction,
  getPrimaryFieldMapping,
  handleAction,
  handleApptInvite,
  onActionSuggestion,
  setRecommendationFeedbackResponseCode,
  setSuggestionRecipientResponseCode,
  toggleFavorite,
  toggleObjective,
  toggleTask,
} from '../../recordActions/handleAction.ts';
import { followLeadConversion } from '../../recordActions/leadConversion.ts';
import { reportMissingRecord } from '../../recordActions/missingRecord.ts';
import { followRecommendation } from '../../recordActions/recommendations.ts';
import { relationOf, type StripSubject, toPlainKey } from '../../records/relation.ts';
import { onCardCreate } from '../../records/relationUtils.ts';
import { getFailureText } from '../../records/saving/refusedSave.ts';
import { findConfiguredReport, openedReports, selectReports } from '../../reports/reportConfigs.ts';
import type { ItemKey } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isDrilldownDisabledForChildRecord } from '../../templates/fill/conditions.ts';
import { findItemUsingKey, findRowUsingKey } from '../../templates/findItems.ts';
import { itemsOf } from '../../templates/record.ts';
import {
  NAVIGATION_ACTION_BIREPORT_CHILD_LIST,
  NAVIGATION_ACTION_BIREPORT_DETAIL,
  NAVIGATION_ACTION_CHILD_DRILLDOWN,
  NAVIGATION_ACTION_SELECTOR,
  REPORT_CONFIG_RESOURCE_NAME,
  SUMMARY_CHILD_CREATE_ACTION,
  SUMMARY_CHILD_DRILLDOWN,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { Advice } from './advice.ts';
import type { AppointmentSeries } from './appointmentSeries.ts';
import type { Proposal } from './proposal.ts';
import type { SummaryReports } from './reports.ts';

const { DETAIL_CONTEXT_ACTION, DETAIL_CONTEXT_ITEM_ACTION, SUMMARY_TOGGLE_FAVORITE } = model.UserActionType;

/** The record that the actions apply to, and what belongs to it. */
export interface Subject {
  /**
   * Key of the record's entry under `detail` in the store. Data of related lists is kept inside
   * that entry, and custom actions use a separate key that ends in '-commit'.
   */
  readonly stateId: string;
  readonly objectName: string;
  readonly labelSingular: string;
  readonly row: model.Row;
  /**
   * Handlers look up related records in these rows by key. A record that isn't among them can't be
   * opened or changed from a card.
   */
  relatedRowsOf(name: string): readonly model.Row[];
  /**
   * Undefined if there are no reports to show, in which case the report handlers do nothing.
   */
  readonly reports: SummaryReports | undefined;
  readonly proposal: Proposal | undefined;
  readonly advice: Advice;
  readonly series: AppointmentSeries;
  /** Reads the record again when the write that has just started is complete. */
  readAfterWrite(): void;
}

/**
 * The two forms are told apart by `related`, which is present when the action was chosen on a
 * card.
 */
type ChosenActionDetail = (StripContextualActionDetail<StripSubject> | PrimaryActionSelectionDetail) & {
  readonly action: ChosenAction;
};

/** Returns whether this is a child collection of the record itself, not a list of related records. */
const isChild = (subject: StripSubject) => 'isChild' in subject;

/** Actions on a record's page. They do nothing until the record is available. */
export class SummaryActions {
  /**
   * Takes a function instead of a record, so that each event is applied to the record that is
   * current at that moment.
   */
  constructor(private readonly findSubject: () => Subject | undefined) {}

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly primaryActionHandler = (event: CustomEvent<ChosenActionDetail>): void => {
    event.preventDefault();
    const subject = this.findSubject();
    const { detail } = event;
    if (!subject || !detail?.action) return;
    // Keeps the subject found above, so a delayed call still acts on the record for which the user
    // chose the action. The card is checked first, so the deletion of a series is considered only
    // for the record itself.
    const act = () => {
      if ('related' in detail) this.#actOnCard(subject, detail);
      else if (detail.action.childActionSelected?.id !== Constants.ACTION_CONFIRM_DELETE_APPT_SERIES)
        this.#actOnRecord(subject, detail.action);
      else void this.#actOnSeries(subject, detail.action);
    };
    // Doesn't end the handler: the action is still passed on to `act` afterwards.
    if (detail.action.name === 'viewActivities') this.openActivityStream();
    // A lead conversion has to be followed up before the action itself runs, so `act` waits for
    // the promise. Other actions run immediately.
    if (detail.action.name === 'convertLeadToOpty') void followLeadConversion(subject.stateId, subject.row).then(act);
    else act();
  };

  readonly gotoSummary = (event: CustomEvent<StripItemSelectionDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.findSubject();
    const { itemKey, related } = event.detail ?? {};
    // Checks the key in its plain form, because the layout's conditions are evaluated for one
    // particular child record.
    if (!subject || !itemKey || !related || isOpeningDisabled(subject, related, toPlainKey(itemKey))) return;
    const { objectName, row } = subject;
    // An entry of a child collection is opened through the parent's row. The relation carries the
    // entry's key, so no row lookup is needed.
    if (isChild(related)) {
      const childObject = relationOf(related, itemKey);
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, SUMMARY_CHILD_DRILLDOWN, { childObject });
      return;
    }
    // A related record opens its own summary and therefore needs its own row. Without one, nothing
    // is logged or opened.
    const relatedRow = findRowUsingKey(subject.relatedRowsOf(related.name), itemKey);
    if (!relatedRow) return;
    logGesture(Constants.SUMMARY_VIEW_RELATED_SUMMARY, objectName, { relatedObjectName: related.name });
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, related.name, relatedRow);
  };

  readonly showMore = (event: CustomEvent<StripSubject | null>): void => {
    event.stopPropagation();
    const subject = this.findSubject();
    if (!subject || !event.detail) return;
    const { objectName, row } = subject;
    const relation = relationOf(event.detail);
    // Both branches navigate with the parent's row. They differ in the list that is opened and in
    // the property that carries the relation.
    if (isChild(event.detail)) {
      logGesture(Constants.SUMMARY_CHILD_LIST_SHOW_MORE, relation.name);
      handleNavigation(Constants.NAVIGATION_ACTION_CHILD_LIST, objectName, row, undefined, { childObject: relation });
    } else {
      logGesture(Constants.SUMMARY_RELATED_LIST_SHOW_MORE, relation.name);
      handleNavigation(Constants.NAVIGATION_ACTION_RELATED_LIST, objectName, row, undefined, {
        relatedObject: relation,
      });
    }
  };

  readonly create = ({ detail }: CustomEvent<StripSubject>): void => {
    const subject = this.findSubject();
    if (!subject) return;
    const { objectName, row } = subject;
    const relation = relationOf(detail);
    // A child collection with a many-to-many relation is created like a related record. That path
    // also receives the rows already related.
    if (!isChild(detail) || isManyToMany(relation)) {
      onCardCreate(subject, relation, subject.relatedRowsOf(relation.name));
      return;
    }
    // Extends a copy of the relation with the type that marks a new entry, so the drilldown starts
    // without an existing one.
    const childObject = { ...relation, type: 'create' };
    handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, SUMMARY_CHILD_CREATE_ACTION, { childObject });
  };

  /** Called when the user taps a phone number, an address, or a link to another record. */
  readonly itemAction = ({ detail }: CustomEvent<ItemActionDetail | null>): void => {
    const subject = this.findSubject();
    if (!subject || !detail) return;
    const { objectName, row, stateId } = subject;
    // The event has two forms. One with an action, such as a call, is handled directly; the other
    // describes a link to another record and continues below.
    if ('action' in detail) {
      logGesture(DETAIL_CONTEXT_ITEM_ACTION, detail.action.value);
      handleAction(detail.action, objectName, row, undefined, { stateId });
      return;
    }
    const { targetEntity = '', fieldMapping = [], disableDrilldown } = detail.props ?? {};
    const [source] = fieldMapping;
    // Only the first mapping is examined. If its source field is empty in this row, the link has
    // no target, so nothing opens.
    if (!source?.sourceKey || !row.get(source.sourceKey) || isDrilldownDisabled(disableDrilldown, row)) return;
    // Links have no relation of their own in the layout, so one is built from the target and its
    // mappings, without the right to create records.
    const relatedObject = relationOf({
      name: targetEntity,
      props: { targetEntity, fieldMapping },
      createAccess: false,
    });
    handleNavigation(NAVIGATION_ACTION_SELECTOR, targetEntity, row, DETAIL_CONTEXT_ACTION, { relatedObject });
  };

  readonly toggleFavorite = (event: CustomEvent<{ itemKey?: ItemKey } | StripToggleDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.findSubject();
    if (!subject) return;
    const { objectName, row, stateId } = subject;
    logGesture(SUMMARY_TOGGLE_FAVORITE, objectName);
    const entry = state.store.getState().detail[stateId];
    const feature = { objectName, type: 'detail' };
    const related = findRelated(subject, event.detail);
    // There are three outcomes: no relation means the record itself, a relation with a row means
    // that related record, and a relation without a row does nothing. The last case must not fall
    // through to the record, or the wrong favorite would change.
    if (!related) {
      toggleFavorite(row, feature, stateId, entry?.data);
    } else if (related.row) {
      // Related data is stored under the state id and the relation's name. For example, 'abc' and
      // 'contacts' give 'abc-contacts'.
      const relatedData = entry?.related?.[`${stateId}-${related.relation.name}`]?.data;
      toggleFavorite(related.row, feature, stateId, relatedData, related.relation, related.mapping, row.currentValues);
    }
  };

  readonly toggleTask = (event: CustomEvent<{ itemKey?: ItemKey } | StripToggleDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.findSubject();
    if (!subject) return;
    const { objectName, row, stateId } = subject;
    const related = findRelated(subject, event.detail);
    // Distinguishes the same three cases as `toggleFavorite`: a related task whose row isn't found
    // is left alone instead of changing the record itself.
    if (!related) {
      void toggleTask(row, { objectName }, stateId, 'detail');
    } else if (related.row) {
      const values = row.currentValues;
      void toggleTask(related.row, { objectName }, stateId, 'detail', related.relation, related.mapping, values);
    }
  };

  readonly toggleObjective = (event: CustomEvent<ToggleObjectiveDetail>): void => {
    event.preventDefault();
    const subject = this.findSubject();
    const { itemKey } = event.detail;
    if (!subject || !itemKey) return;
    const { objectName, row, stateId } = subject;
    logGesture(Constants.SUMMARY_TOGGLE_OBJECTIVE, objectName);
    // Objectives are entries inside the record's own values, not rows, so the item is looked up
    // there and the parent's row is passed along for the write.
    const objective = findItemUsingKey(itemsOf(row.currentValues, 'ActivityObjectives'), itemKey);
    if (objective) toggleObjective(stateId, objectName, objective, row);
  };

  readonly respond = ({ detail }: CustomEvent<RespondDetail>): void => {
    const subject = this.findSubject();
    if (!subject) return;
    const { objectName, row, stateId } = subject;
    handleApptInvite(String(detail.action.id), row, { objectName }, stateId, 'detail');
  };

  readonly openNews = ({ detail }: CustomEvent<StripItemSelectionDetail>): void => {
    // The key's value may be wrapped in an observable, so it is unwrapped before the link is made.
    // This handler needs no subject, because the link depends on the event alone.
    const link = toNewsLink(detail.itemKey && unwrap(detail.itemKey.value));
    if (link) openWebLink(link);
  };

  readonly showMoreLumafact = (event: CustomEvent<StripTitle | null>): void => {
    event.stopPropagation();
    const subject = this.findSubject();
    if (!subject || !event.detail) return;
    logGesture(Constants.SUMMARY_CHILD_LIST_SHOW_MORE, event.detail.name);
    handleNavigation(Constants.NAVIGATION_ACTION_LUMAFACT_LIST, subject.objectName, subject.row, undefined, {
      lumafactObject: { ...event.detail },
    });
  };

  readonly showMoreBiReports = (): void => {
    const subject = this.findSubject();
    if (!subject?.reports) return;
    const { objectName, row, reports } = subject;
    // The row passed here is the parent's, although the resource name is that of the reports. The
    // state path tells the list where its data is: a list key of 'x' gives 'list.x'.
    handleNavigation(NAVIGATION_ACTION_BIREPORT_CHILD_LIST, REPORT_CONFIG_RESOURCE_NAME, row, undefined, {
      summaryRow: row,
      biReportStatePath: `list.${reports.listKey}`,
      configuredReports: reports.section,
      parentObjectName: objectName,
    });
  };

  readonly gotoReportDetail = (event: CustomEvent<StripItemSelectionDetail>): void => {
    event.stopPropagation();
    const subject = this.findSubject();
    const { itemKey } = event.detail;
    if (!subject?.reports || !itemKey) return;
    const { objectName, row: summaryRow, reports } = subject;
    const row = findRowUsingKey(reports.rows, itemKey);
    // The configuration is found through the report's row, so both must exist before anything is
    // stored, logged or opened.
    const reportMetadata = findConfiguredReport(reports.configs, row);
    if (!row || !reportMetadata) return;
    // Stores the selected reports and their configurations before navigating, so they are already
    // in place when the detail screen opens.
    openedReports.put([selectReports(reports.rows, reports.configs, reports.reportConfigKey), reports.configs]);
    logGesture(Constants.BIREPORT_LIST_ITEM_SELECTION, REPORT_CONFIG_RESOURCE_NAME, {
      reportId: reportMetadata.id,
      parentObjectName: objectName,
    });
    handleNavigation(NAVIGATION_ACTION_BIREPORT_DETAIL, REPORT_CONFIG_RESOURCE_NAME, row, undefined, {
      reportMetadata,
      summaryRow,
      parentObjectName: objectName,
    });
  };

  /** Called for the buttons on the proposal's card. */
  readonly cardButtonAction = (event: CustomEvent<CardButtonActionDetail>): void => {
    event.preventDefault();
    const { actionTargetValue = '' } = event.detail.action;
    // Without a proposal nothing is fetched, but the default handling of the event has already
    // been prevented.
    void this.findSubject()?.proposal?.fetchProposalDocumentFile(actionTargetValue);
  };

  /**
   * Also called by `primaryActionHandler` for the 'viewActivities' action, so it finds the subject
   * itself instead of expecting one.
   */
  readonly openActivityStream = (): void => {
    const subject = this.findSubject();
    if (!subject) return;
    const { objectName, row } = subject;
    handleNavigation(Constants.NAVIGATION_ACTION_ACTIVITY_STREAM_LIST, objectName, row);
    logGesture(Constants.ACTIVITY_STREAM_RESOURCE_NAME, objectName);
  };

  readonly suggestionCardActionHandler = (event: CustomEvent<CardButtonActionDetail | null>): void => {
    const subject = this.findSubject();
    const { action, itemKey } = event.detail ?? {};
    if (!subject || !action) return;
    // This button belongs to the whole card and has no suggestion key, so it is handled before the
    // key is required. The event's default isn't prevented in this case.
    if (action.id === 'showMore') {
      this.#showMoreSalesSuggestions(subject, event.detail);
      return;
    }
    event.preventDefault();
    const key = itemKey?.peek();
    if (!key) return;
    const { advice, objectName, stateId } = subject;
    if (action.id === 'dismissSuggestion') {
      const { DISMISSED } = Constants.RECIPIENT_RESPONSE_CODE;
      // Updates the advice first, without waiting for the response code that is then sent.
      advice.dismiss(key.value);
      // Recommendations and older suggestions are written through different functions, and `isNew`
      // selects between them both here and when the user acts on one.
      if (advice.isNew) setRecommendationFeedbackResponseCode(stateId, key.suggestionRow, DISMISSED, objectName);
      else void setSuggestionRecipientResponseCode(stateId, key.suggestionRow, DISMISSED);
    } else if (action.id === 'actOnSuggestion') {
      if (advice.isNew) void followRecommendation(key, { ...subject, contacts: subject.relatedRowsOf('contacts') });
      else onActionSuggestion(stateId, key, objectName);
    }
  };

  #showMoreSalesSuggestions({ objectName, row }: Subject, salesSuggestionsObject: unknown): void {
    logGesture(Constants.SUMMARY_CHILD_LIST_SHOW_MORE, 'salesSuggestions');
    handleNavigation(Constants.NAVIGATION_ACTION_SUGGESTIONS_LIST, objectName, row, undefined, {
      salesSuggestionsObject,
    });
  }

  #actOnCard(subject: Subject, detail: StripContextualActionDetail<StripSubject>): void {
    const { objectName, row, stateId } = subject;
    const action: ChosenAction = detail.action;
    const relation = relationOf(detail.related, detail.itemKey);
    // Prefers the name of the chosen sub-action and falls back to its id. If neither exists, the
    // action's own name is logged.
    const childActionName = action.childActionSelected?.name ?? action.childActionSelected?.id;
    logGesture(DETAIL_CONTEXT_ITEM_ACTION, relation.name, { ACTION: childActionName ?? action.name });
    if (isChild(detail.related)) {
      const { labelSingular } = detail.related;
      const childObject = relation;
      const isRemoved = handleAction(action, objectName, row, undefined, { stateId, childObject, labelSingular });
      // Compares with true exactly, because `handleAction` can also return other values, such as
      // 'deleted'.
      if (isRemoved === true) subject.readAfterWrite();
      return;
    }
    const rowObject = detail.itemKey && findRowUsingKey(subject.relatedRowsOf(relation.name), detail.itemKey);
    // The related row may be absent although its card was shown. The user is told so, and the
    // action isn't applied to the parent instead.
    if (!rowObject) {
      reportMissingRecord();
      return;
    }
    // Both conditions are needed: a conversion that isn't a custom action keeps the plain state
    // id. With 'abc', a custom conversion uses 'abc-commit'.
    const isConversion = action.name === 'convertLeadToOpty' && action.value === Constants.ACTION_CUSTOM;
    handleAction(action, objectName, row, undefined, {
      relatedObject: { ...relation, rowObject },
      stateId: isConversion ? `${stateId}-commit` : stateId,
      labelSingular: detail.related.label,
    });
  }

  async #actOnSeries(subject: Subject, action: ChosenAction): Promise<void> {
    // Deleting a series applies to its parent appointment, not to the occurrence on the page, so
    // the parent is found first. If there is none, an error is shown and nothing is deleted.
    const parent = await subject.series.find(subject.row.get('RecurSeriesId'));
    if (parent) this.#actOnRecord(subject, action, parent);
    else showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
  }

  /**
   * The row defaults to the subject's own. `#actOnSeries` passes the series parent instead, while
   * the state id still belongs to the record on the page.
   */
  #actOnRecord(subject: Subject, action: ChosenAction, row = subject.row): void {
    const { objectName, stateId, labelSingular } = subject;
    const isMethod = action.value === Constants.ACTION_CUSTOM;
    const result = handleAction(action, objectName, row, Constants.DETAIL_CONTEXTUAL_ACTION, {
      stateId: isMethod ? `${stateId}-commit` : stateId,
      storeType: 'detail',
      key: row.getPrimaryKeyValue(),
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular,
    });
    // Must come after `handleAction`, because `readAfterWrite` waits for a write that has already
    // started.
    if (isMethod) subject.readAfterWrite();
    // The page has nothing left to show once its record is deleted, so it is closed.
    if (result === 'deleted') this.back();
  }
}

/** Returns undefined for the record itself. */
function findRelated(subject: Subject, detail: { itemKey?: ItemKey } | StripToggleDetail<StripSubject>) {
  // Tests for the property first, because one form of the detail doesn't have it. A returned
  // object may still lack a row, and callers must check for that.
  if (!('relatedObject' in detail) || !detail.relatedObject) return undefined;
  const relation = relationOf(detail.relatedObject);
  const row = detail.itemKey && findRowUsingKey(subject.relatedRowsOf(relation.name), detail.itemKey);
  return { relation, row, mapping: getPrimaryFieldMapping(relation.props?.fieldMapping) };
}

/**
 * Returns whether a card can't be opened. An address has no further details, and a layout may disable opening other
 * cards.
 */
function isOpeningDisabled({ row }: Subject, related: StripSubject, itemKey: ItemKey): boolean {
  const { childName, disableDrilldown } = related.props;
  if (childName === 'Address') return true;
  // Without a child name, only the value true disables opening; a missing value or an expression
  // leaves the card open to taps. For a child record, the condition is evaluated with the parent's
  // row and the entry's key.
  return childName === undefined
    ? disableDrilldown === true
    : isDrilldownDisabledForChildRecord(disableDrilldown, row, childName, itemKey);
}
