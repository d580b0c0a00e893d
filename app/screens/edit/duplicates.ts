import { observable, unwrap } from 'kxs/kxobservable';
import { actions, model, state, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/duplicates.ts';
import type { LayoutTemplate } from '../../layout/layoutTemplate.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isManyToMany } from '../../navigation/recordFacts.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { setInputStored } from '../../records/drafts/unsavedScreens.ts';
import { joinNames } from '../../records/form/contactName.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { RecordCards } from '../../records/list/recordCards.ts';
import { readRecord } from '../../records/readRecord.ts';
import {
  creatingForPicker,
  existingEntries,
  pickedDuplicate,
  pickedKeysBefore,
} from '../../records/saving/createForPicker.ts';
import { createdPartner } from '../../records/saving/returnedRecords.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { showExistingAssociatedRecordToastBanner } from '../../records/toastBannerHelper.ts';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { Values } from '../../templates/record.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants, type UserActionId } from '../../vocabulary/index.ts';
import { chooseMatches, withoutUnusedCountryCodes } from './duplicateMatches.ts';
import { offerNewDetails } from './newDetails.ts';

/** Types whose new records are checked for duplicates. */
const comparedTypes: readonly string[] = ['accounts', 'contacts'];

const readAnswer = (visit: ScreenVisit, objectName: string) =>
  state.store.getState().duplicates[`${objectName}-${visit.stateId}`];

/**
 * Returns the card layout of a type. If the company has none, returns the layout of the global search, which shows name
 * and place. Undefined if neither can be read.
 */
async function findCard(objectName: string): Promise<LayoutTemplate[number] | undefined> {
  for (const view of [ViewTypes.PICKER, ViewTypes.SEARCH] as const) {
    const [card] = await getLayout(objectName, view).catch(() => []);
    if (card) return card;
  }
  return undefined;
}

/** Cards for the records that may be duplicates of the one that the user is about to create. */
export class PossibleDuplicates {
  /** True while the user's choice is being carried out. */
  readonly isBusy = observable(false);
  /** True after the user has returned to the form. */
  #isClosed = false;

  private constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly pickerStateId: string | undefined,
    /** True if a child collection will link the new record to the one on the previous screen. */
    private readonly isPartner: boolean,
    private readonly existing: RecordCards,
    private readonly created: RecordCards,
  ) {}

  /**
   * Compares the record with those on the server. Returns undefined if there are no matches. Also returns undefined if
   * the server can't answer, or if the matches can't be shown, so that users can still create the record.
   */
  static async find(
    visit: ScreenVisit,
    parameters: EditParameters,
    row: model.Row,
  ): Promise<PossibleDuplicates | undefined> {
    const { objectName, type, childObject } = parameters;
    const isNew = type === Constants.ROUTER_STATE_CREATE && !childObject;
    if (!isNew || !comparedTypes.includes(objectName)) return undefined;
    const recordToCompare = row.copy();
    if (objectName === 'contacts') recordToCompare.setCurrentValues(withoutUnusedCountryCodes(row.currentValues));
    const previousAnswer = readAnswer(visit, objectName);
    await state.store.dispatch(
      actions.fetchDuplicates(`${objectName}-${visit.stateId}`, { objectName }, recordToCompare),
    );
    const answer = readAnswer(visit, objectName);
    // Offline, the store still has the previous answer.
    return answer === previousAnswer || answer?.error ? undefined : PossibleDuplicates.show(visit, parameters, row);
  }

  /** Shows the matches of the last answer. */
  static async show(
    visit: ScreenVisit,
    { objectName, contextParams, relatedObject }: EditParameters,
    row: model.Row,
  ): Promise<PossibleDuplicates | undefined> {
    const pickerStateId = contextParams?.pickerStateId;
    const pickedKeys = pickerStateId ? pickedKeysBefore.peek(pickerStateId) : undefined;
    const matches = chooseMatches(readAnswer(visit, objectName)?.data, pickedKeys);
    if (matches.length === 0) return undefined;
    const template = await findCard(objectName);
    if (!template) return undefined;
    const plan = { stateId: visit.stateId, objectName, template };
    const [existing, created] = [new RecordCards(plan), new RecordCards({ ...plan, pictures: 0 })];
    visit.onEnd(
      () => existing.end(),
      () => created.end(),
    );
    existing.show(matches.map((currentValues) => ({ currentValues })));
    const { currentValues } = row;
    const name = objectName === 'contacts' && { ContactName: joinNames(currentValues) };
    created.show([{ currentValues: { ...currentValues, ...name } }]);
    const isPartner = relatedObject !== undefined && isManyToMany(relatedObject);
    return new PossibleDuplicates(visit, objectName, pickerStateId, isPartner, existing, created);
  }

  get description(): string {
    return say(`possibleDuplicates.${this.objectName === 'accounts' ? 'accounts' : 'contacts'}_description`);
  }

  get matches() {
    return this.existing.items;
  }

  get newRecord() {
    return this.created.items;
  }

  /** Drops a choice that is still being carried out. */
  close(): void {
    this.#isClosed = true;
  }

  /** Continues with an existing record instead of the new one. */
  choose({ itemKey }: TemplateItem, form: RecordForm): Promise<void> {
    const { visit, objectName } = this;
    const key = unwrap(itemKey?.value);
    return this.#carryOut(Constants.POSSIBLE_DUPLICATES_EXISTING_OPTION, { existingselectedOption: key }, async () => {
      const row = await readRecord(visit, getRouteDefForPrimaryKey(objectName, key, 'detail'));
      if (visit.isOver || this.#isClosed) return;
      // After a failure, the store may still have the previous answer.
      if (row && util.isSameKey(row.getPrimaryKeyValue(), key)) this.#continueWith(row, key, form);
      else showMessage({ message: say('possibleDuplicates.FAILED'), type: 'MESSAGE_TYPE_ERROR' });
    });
  }

  /** Creates the new record, because it isn't a duplicate. */
  createAnyway(create: () => Promise<void>): Promise<void> {
    const [card] = this.newRecord.peek();
    const continueWithCreateOption = unwrap(card?.primaryItem?.value);
    return this.#carryOut(Constants.POSSIBLE_DUPLICATES_CONTINUE_WITH_CREATE, { continueWithCreateOption }, create);
  }

  async #carryOut(gesture: UserActionId, properties: Values, action: () => Promise<void>): Promise<void> {
    if (this.isBusy.peek()) return;
    logGesture(gesture, this.objectName, properties);
    this.isBusy.value = true;
    try {
      await action();
    } finally {
      this.isBusy.value = false;
    }
  }

  #continueWith(row: model.Row, key: unknown, form: RecordForm): void {
    const { objectName, pickerStateId, visit } = this;
    // The user doesn't want to create the new record anymore, so the next start must not offer it as unsaved.
    setInputStored(visit.stateId, true);
    offerNewDetails(visit.stateId, form, objectName, row);
    if (this.isPartner) {
      createdPartner.put(row);
      handleNavigation(Constants.NAVIGATION_ACTION_BACK, objectName);
      return;
    }
    if (!pickerStateId || creatingForPicker.peek(pickerStateId) === undefined) {
      const { LIST_ITEM_ACTION } = model.UserActionType;
      handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, objectName, row, LIST_ITEM_ACTION);
      return;
    }
    const existingValues = existingEntries.peek(pickerStateId)?.values ?? [];
    if (existingValues.some((value) => util.isSameKey(value, key))) {
      void showExistingAssociatedRecordToastBanner(undefined, objectName, key, row);
    } else {
      pickedDuplicate.put(row, pickerStateId);
    }
    handleNavigation(Constants.NAVIGATION_ACTION_BACK, objectName);
  }
}
