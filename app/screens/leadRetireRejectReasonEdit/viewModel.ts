/*
 * Runs a form that asks for a reason and a comment, then either retires the current lead by saving
 * its values or rejects it through a server method. The action name in the router state picks the
 * variant at construction, and with it the reason field, title and button label. The open method
 * has to run first, because it stores the visit and the lead without which a save does nothing.
 * User input flows into the two items, and saving, leaving and closing all read it from there as
 * one set of values.
 */
import { computed, observable } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { say } from '../../i18n/leadReason.ts';
import type { FormItemValueChangeDetail } from '../../kestrix-composites/kx-vkm/input-form/index.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { saveValues } from '../../recordActions/saveChange.ts';
import { protectUnsavedInput } from '../../records/drafts/protectUnsavedInput.ts';
import { setInputStored } from '../../records/drafts/unsavedScreens.ts';
import { commitFocusedField } from '../../records/form/commitFocusedField.ts';
import { makeOwnField } from '../../records/form/ownField.ts';
import { showSaveFailure } from '../../records/form/saveForm.ts';
import { validateField } from '../../records/form/validateField.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { WayBack } from '../../records/saving/refusedSave.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isValues, type Values } from '../../templates/record.ts';
import { replaceItems } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import '../../kestrix-composites/kx-vkm/form-footer/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

const objectName = 'leads';
const comment = 'ReasonComment';

/** The user's input, in case the server refuses it after they have left. */
interface RestorableState {
  /**
   * Keyed by field name, with null for an empty field. Since the two variants name their reason
   * field differently, a stored retire reason is never filled into the reject form.
   */
  entered: Values;
}

/** Asks why a lead is being closed. Salespeople retire their own leads, and reject leads that aren't theirs. */
export default class LeadRetireRejectReasonEditViewModel extends RecordScreen<
  'leadRetireRejectReasonEdit',
  RestorableState
> {
  readonly translate = say;
  readonly showSaveProgress = observable(false);
  readonly leadName = observable('');

  /**
   * Has to stay above the fields below: initializers run in order, and reading a private field
   * before it is set throws.
   */
  readonly #isRejected = this.routerState.actionName === 'rejectLead';
  readonly #kind = this.#isRejected ? 'REJECT' : 'RETIRE';
  readonly #reason = makeOwnField({
    name: this.#isRejected ? 'RejectReasonCode' : 'RetireReasonCode',
    label: say('leadReason.REASON'),
    displayType: 'selectOne',
  });
  readonly items = [
    this.#reason,
    makeOwnField({ name: comment, label: say('leadReason.COMMENT'), displayType: 'multiLineText' }),
  ];
  readonly slimHeaderProps = {
    primaryAction: { icon: 'chevron_left' },
    title: say(`leadReason.${this.#kind}_TITLE`),
    secondaryAction: {
      label: computed(() => say(this.showSaveProgress.value ? 'labels.saving' : `leadReason.${this.#kind}`)),
      busy: this.showSaveProgress,
      rendered: computed(() => !this.renderState.value),
    },
    objectName,
  };

  /**
   * Undefined until open has found a lead. Until then, save returns at once and back leaves
   * without asking.
   */
  #visit: ScreenVisit | undefined;
  #lead: model.Row | undefined;
  /**
   * One instance serves both protectUnsavedInput and showSaveFailure, so that the two work with
   * the same way back.
   */
  readonly #wayBack = new WayBack();

  protected override async open(visit: ScreenVisit): Promise<void> {
    overrideBackButton(visit, this.back);
    callPageElement('askCorvane', 'hide');
    document.scrollingElement?.scrollTo(0, 0);
    const lead = getCurrentRow();
    if (!lead) throw new Error('No lead was opened');
    this.#visit = visit;
    this.#lead = lead;
    this.leadName.value = getParentRecordName(lead);
    for (const { name, value } of this.items) value.value = this.routerState.entered?.[name] ?? null;
    // Passed as a function, so that the input is read when it is needed and not now, when the user
    // hasn't typed yet.
    protectUnsavedInput(visit, this.#wayBack, () => ({
      isUnsaved: this.#isChanged,
      title: this.slimHeaderProps.title,
      parameters: { entered: this.#entered },
    }));
    const updateReasons = () => {
      // Without an entry in the store, the defaults mean "still loading", so the reason is
      // mandatory. Once loading ends, three reasons keep it mandatory and an empty list makes it
      // optional.
      const { data = [], isLoading = true } = state.store.getState().lov[objectName]?.[this.#reason.name] ?? {};
      if (this.#reason.lovData) replaceItems(this.#reason.lovData, data.filter(isValues));
      // If the reasons can't be loaded, the user can only enter a comment.
      this.#reason.mandatory.value = isLoading || data.length > 0;
    };
    visit.follow(({ lov }) => lov[objectName]?.[this.#reason.name], updateReasons);
    // Reasons that are already in the store appear right away, before the fetch below answers.
    updateReasons();
    // The previous screen doesn't show reasons, so their list may not have been loaded.
    await state.store.dispatch(actions.fetchLov({ objectName, row: lead }, this.#reason.name, lead));
  }

  protected override close(): void {
    this.routerState.entered = this.#entered;
  }

  readonly itemValueChange = ({ detail }: CustomEvent<FormItemValueChangeDetail>): void => {
    const field = this.items.find(({ name }) => name === detail.name);
    // Only an explicit false marks a change as not made by the user. If the flag is missing, the
    // value is accepted.
    if (!field || detail.userActionUpdate === false) return;
    field.value.value = detail.value;
    this.#validate();
  };

  readonly back = (): void => {
    const visit = this.#visit;
    commitFocusedField();
    // During a save, the user leaves without a question. The save continues, and its check of
    // visit.isOver prevents a second step back.
    if (visit && this.#isChanged && !this.showSaveProgress.peek()) askToDiscard(visit, () => this.#leave());
    else this.#leave();
  };

  #leave(): void {
    logGesture(Constants.EDIT_BACK_ACTION, objectName);
    handleNavigation(Constants.NAVIGATION_ACTION_BACK, objectName);
  }

  get #isChanged(): boolean {
    // Compares with null and not with the values at opening, so restored input counts as a change
    // too.
    return Object.values(this.#entered).some((value) => value !== null);
  }

  get #entered(): Values {
    // An empty string becomes null. A comment that is typed and then deleted therefore no longer
    // counts as a change, and is sent as null.
    return Object.fromEntries(this.items.map(({ name, value }) => [name, value.peek() || null]));
  }

  readonly save = async (event: Event): Promise<void> => {
    event.preventDefault();
    const [lead, visit] = [this.#lead, this.#visit];
    if (!lead || !visit || this.showSaveProgress.peek()) return;
    commitFocusedField();
    if (!this.#validate()) return;
    this.showSaveProgress.value = true;
    // The same key links the request to its outcome: #reject looks up its result in the store with
    // it, and showSaveFailure receives it too.
    const key = `${visit.stateId}-commit`;
    const values = this.#entered;
    const handleStored = (storedKey: string | undefined) => setInputStored(visit.stateId, storedKey !== undefined);
    let isSaved = false;
    try {
      isSaved = await (this.#isRejected
        ? this.#reject(lead, values, key)
        : saveValues({ key, request: { objectName } }, lead, { ...values, StatusCode: 'RETIRED' }, handleStored));
      // Replaces whatever handleStored reported meanwhile. After a refusal, the input counts as
      // not stored again.
      setInputStored(visit.stateId, isSaved);
      if (!isSaved) {
        showSaveFailure(key, objectName, 'errorMessages.SAVE_FAILED', this.#wayBack);
      } else if (!visit.isOver) {
        // Skipped if the user has already left, because going back would then close the screen
        // they are on now.
        handleNavigation(Constants.NAVIGATION_ACTION_BACK, objectName);
      }
    } finally {
      // After the save, the form is still visible until the next screen is ready.
      if (!isSaved) this.showSaveProgress.value = false;
    }
  };

  /**
   * Updates the reason's error state as well as returning the result, so a corrected value also
   * clears the old message. The comment isn't checked.
   */
  #validate(): boolean {
    const { props } = this.#reason;
    const fault = validateField(this.#reason, { [this.#reason.name]: this.#reason.value.peek() });
    props.valid.value = !fault;
    props.invalidMessage.value = fault ? say(fault) : '';
    return !fault;
  }

  /** Rejects a lead. The server decides what happens to it. */
  async #reject(lead: model.Row, values: Values, key: string): Promise<boolean> {
    const params = [{ leadId: lead.getPrimaryKeyValue(), ...values }];
    await state.store.dispatch(
      actions.invokeCustomMethod(key, { objectName, method: 'rejectLead', params, autoRefresh: true }, lead),
    );
    // The outcome is read from the store, not from the dispatch. A missing entry counts as a
    // failure.
    return state.store.getState().row[key]?.success === true;
  }
}
