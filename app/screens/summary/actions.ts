import { model, state } from 'vkcore';
import type {
  StripContextualActionDetail,
  StripItemSelectionDetail,
  StripToggleDetail,
} from '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import type { PrimaryActionSelectionDetail } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import type { ItemActionDetail } from '../../kestrix-composites/kx-vkm/info-card/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ItemKey } from '../../navigation/navigationParameters.ts';
import {
  type ChosenAction,
  getPrimaryFieldMapping,
  handleAction,
  toggleFavorite,
  toggleTask,
} from '../../recordActions/handleAction.ts';
import { followLeadConversion } from '../../recordActions/leadConversion.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { findRowUsingKey, isDrilldownDisabledForChildRecord } from '../../templates/rowTemplateUtils.ts';
import { Constants } from '../../vocabulary/index.ts';
import { relationOf, type StripSubject, toPlainKey } from './relation.ts';

const { DETAIL_CONTEXT_ACTION, DETAIL_CONTEXT_ITEM_ACTION, SUMMARY_TOGGLE_FAVORITE } = model.UserActionType;

/** The record that the actions are on, and what belongs to it. */
export interface Subject {
  readonly stateId: string;
  readonly objectName: string;
  readonly labelSingular: string;
  readonly row: model.Row;
  relatedRowsOf(name: string): readonly model.Row[];
  /** A child item has gone from the record. */
  onItemRemoved(): void;
  /** A method of the server may have changed the record in ways that only the server knows. */
  onCustomMethod(): void;
}

type Chosen = (StripContextualActionDetail<StripSubject> | PrimaryActionSelectionDetail) & {
  readonly action: ChosenAction;
};

/** An item of the record itself, and not one of its related records. */
const isChild = (subject: StripSubject) => 'isChild' in subject;

/** What the user can do on a record's page. Nothing happens before the record is there. */
export class SummaryActions {
  constructor(private readonly find: () => Subject | undefined) {}

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly primaryActionHandler = (event: CustomEvent<Chosen>): void => {
    event.preventDefault();
    const subject = this.find();
    const { detail } = event;
    if (!subject || !detail?.action) return;
    const act = () => ('related' in detail ? this.#actOnCard(subject, detail) : this.#actOnRecord(subject, detail));
    if (detail.action.name === 'convertLeadToOpty') void followLeadConversion(subject.stateId, subject.row).then(act);
    else act();
  };

  readonly gotoSummary = (event: CustomEvent<StripItemSelectionDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.find();
    const { itemKey, related } = event.detail ?? {};
    if (!subject || !itemKey || !related || isClosed(subject, related, toPlainKey(itemKey))) return;
    const { objectName, row } = subject;
    if (isChild(related)) {
      const childObject = relationOf(related, itemKey);
      const { NAVIGATION_ACTION_CHILD_DRILLDOWN, SUMMARY_CHILD_DRILLDOWN } = Constants;
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, SUMMARY_CHILD_DRILLDOWN, { childObject });
      return;
    }
    const relatedRow = findRowUsingKey(subject.relatedRowsOf(related.name), itemKey);
    if (!relatedRow) return;
    logGesture(Constants.SUMMARY_VIEW_RELATED_SUMMARY, objectName, { relatedObjectName: related.name });
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, related.name, relatedRow);
  };

  readonly showMore = (event: CustomEvent<StripSubject | null>): void => {
    event.stopPropagation();
    const subject = this.find();
    if (!subject || !event.detail) return;
    const { objectName, row } = subject;
    const relation = relationOf(event.detail);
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
    const subject = this.find();
    if (!subject) return;
    const { objectName, row } = subject;
    const relation = relationOf(detail);
    if (isChild(detail)) {
      const childObject = { ...relation, type: 'create' };
      const { NAVIGATION_ACTION_CHILD_DRILLDOWN, SUMMARY_CHILD_CREATE_ACTION } = Constants;
      handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, SUMMARY_CHILD_CREATE_ACTION, {
        childObject,
      });
    } else {
      const { NAVIGATION_ACTION_RELATED_CREATE, SUMMARY_RELATED_CREATE_ACTION } = Constants;
      handleNavigation(NAVIGATION_ACTION_RELATED_CREATE, objectName, row, SUMMARY_RELATED_CREATE_ACTION, {
        relatedObject: relation,
      });
    }
  };

  /** A number, an address or another record that the record names. */
  readonly itemAction = ({ detail }: CustomEvent<ItemActionDetail | null>): void => {
    const subject = this.find();
    if (!subject || !detail) return;
    const { objectName, row, stateId } = subject;
    if ('action' in detail) {
      logGesture(DETAIL_CONTEXT_ITEM_ACTION, detail.action.value);
      handleAction(detail.action, objectName, row, undefined, { stateId });
      return;
    }
    const { targetEntity = '', fieldMapping = [], ...props } = detail.props ?? {};
    const [source] = fieldMapping;
    if (!source?.sourceKey || !row.get(source.sourceKey) || 'disableDrilldown' in props) return;
    const relatedObject = relationOf({
      name: targetEntity,
      props: { targetEntity, fieldMapping },
      createAccess: false,
    });
    const { NAVIGATION_ACTION_SELECTOR } = Constants;
    handleNavigation(NAVIGATION_ACTION_SELECTOR, targetEntity, row, DETAIL_CONTEXT_ACTION, { relatedObject });
  };

  readonly toggleFavorite = (event: CustomEvent<{ itemKey?: ItemKey } | StripToggleDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.find();
    if (!subject) return;
    const { objectName, row, stateId } = subject;
    logGesture(SUMMARY_TOGGLE_FAVORITE, objectName);
    const entry = state.store.getState().detail[stateId];
    const feature = { objectName, type: 'detail' };
    const related = findRelated(subject, event.detail);
    if (!related) {
      toggleFavorite(row, feature, stateId, entry?.data);
    } else if (related.row) {
      const shown = entry?.related?.[`${stateId}-${related.relation.name}`]?.data;
      toggleFavorite(related.row, feature, stateId, shown, related.relation, related.mapping, row.getCurrentValues());
    }
  };

  readonly toggleTask = (event: CustomEvent<{ itemKey?: ItemKey } | StripToggleDetail<StripSubject>>): void => {
    event.preventDefault();
    const subject = this.find();
    if (!subject) return;
    const { objectName, row, stateId } = subject;
    const related = findRelated(subject, event.detail);
    if (!related) {
      void toggleTask(row, { objectName }, stateId, 'detail');
    } else if (related.row) {
      const values = row.getCurrentValues();
      void toggleTask(related.row, { objectName }, stateId, 'detail', related.relation, related.mapping, values);
    }
  };

  #actOnCard(subject: Subject, detail: StripContextualActionDetail<StripSubject>): void {
    const { objectName, row, stateId } = subject;
    const action: ChosenAction = detail.action;
    const relation = relationOf(detail.related, detail.itemKey);
    const childActionName = action.childActionSelected?.name ?? action.childActionSelected?.id;
    logGesture(DETAIL_CONTEXT_ITEM_ACTION, relation.name, { ACTION: childActionName ?? action.name });
    if (isChild(detail.related)) {
      const { labelSingular } = detail.related;
      const childObject = relation;
      const isRemoved = handleAction(action, objectName, row, undefined, { stateId, childObject, labelSingular });
      if (isRemoved === true) subject.onItemRemoved();
      return;
    }
    const rowObject = detail.itemKey && findRowUsingKey(subject.relatedRowsOf(relation.name), detail.itemKey);
    if (!rowObject) return;
    const isConversion = action.name === 'convertLeadToOpty' && action.value === Constants.ACTION_CUSTOM;
    handleAction(action, objectName, row, undefined, {
      relatedObject: { ...relation, rowObject },
      stateId: isConversion ? `${stateId}-commit` : stateId,
      labelSingular: detail.related.label,
    });
  }

  #actOnRecord(subject: Subject, { action }: { readonly action: ChosenAction }): void {
    const { objectName, row, stateId, labelSingular } = subject;
    const isMethod = action.value === Constants.ACTION_CUSTOM;
    const result = handleAction(action, objectName, row, Constants.DETAIL_CONTEXTUAL_ACTION, {
      stateId: isMethod ? `${stateId}-commit` : stateId,
      storeType: 'detail',
      key: row.getPrimaryKeyValue(),
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular,
    });
    if (isMethod) subject.onCustomMethod();
    if (result === 'deleted') this.back();
  }
}

/** Undefined for the record itself. */
function findRelated(subject: Subject, detail: { itemKey?: ItemKey } | StripToggleDetail<StripSubject>) {
  if (!('relatedObject' in detail) || !detail.relatedObject) return undefined;
  const relation = relationOf(detail.relatedObject);
  const row = detail.itemKey && findRowUsingKey(subject.relatedRowsOf(relation.name), detail.itemKey);
  return { relation, row, mapping: getPrimaryFieldMapping(relation.props?.fieldMapping) };
}

/** Whether a card opens nothing: an address says all that there is, and a layout may say so of others. */
function isClosed({ row }: Subject, related: StripSubject, itemKey: ItemKey): boolean {
  const { childName } = related.props;
  if (childName === 'Address') return true;
  const rule: unknown = Reflect.get(related.props, 'disableDrilldown');
  if (typeof rule !== 'string') return rule === true;
  return childName !== undefined && isDrilldownDisabledForChildRecord(rule, row, childName, itemKey);
}
