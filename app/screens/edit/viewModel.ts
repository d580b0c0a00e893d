import { computed, observable } from 'kxs/kxobservable';
import { actions, type model, passTime, state, util } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { say } from '../../i18n/forms.ts';
import { getFormTitle } from '../../i18n/getFormTitle.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import type { AddressItemValueChangeDetail } from '../../kestrix-composites/kx-vkm/input-address/index.ts';
import type { PictureDetail } from '../../kestrix-composites/kx-vkm/input-avatar/index.ts';
import type { FormItemValueChangeDetail } from '../../kestrix-composites/kx-vkm/input-form/index.ts';
import { getEntityDetails } from '../../layout/viewConstructor.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { removeDraftsOfForm } from '../../records/drafts/earlierDrafts.ts';
import { protectUnsavedInput } from '../../records/drafts/protectUnsavedInput.ts';
import { setInputStored } from '../../records/drafts/unsavedScreens.ts';
import { commitFocusedField } from '../../records/form/commitFocusedField.ts';
import { rememberEditedItem } from '../../records/form/editedItems.ts';
import { followTimeZone } from '../../records/form/followTimeZone.ts';
import { fetchFormLists, storeFormLists } from '../../records/form/formLists.ts';
import { formFieldsOf, makeFormParts } from '../../records/form/formSections.ts';
import { type EnteredInput, type FormOptions, RecordForm } from '../../records/form/recordForm.ts';
import { commitChildForm, commitForm } from '../../records/form/saveForm.ts';
import type { ValidationOptions } from '../../records/form/validateField.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { parkedItemKey } from '../../records/relationUtils.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { WayBack } from '../../records/saving/refusedSave.ts';
import {
  parkedRow,
  type ReturnedRecord,
  receiveReturnedRecord,
  saveReturnedRecords,
} from '../../records/saving/returnedRecords.ts';
import { isSeries, noteSeries } from '../../records/saving/seriesUpdates.ts';
import { rememberReport, settleReportedCall } from '../../records/saving/settledCalls.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { returnTo } from '../../shell/returnTo.ts';
import { VkRouter } from '../../shell/router.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { getFailurePanelType } from '../../shell/verdictOf.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import { findFirstTimes } from '../../templates/plannedSeries.ts';
import { discardPreparedRecord, setMessageToBot } from '../../templates/suggestions/assistantHandover.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import {
  EDIT_BACK_ACTION,
  NAVIGATION_ACTION_BACK,
  NAVIGATION_ACTION_BOT_CREATE,
  ROUTER_STATE_CREATE,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { describeLinkItems, showJoinedRecords } from '../summary/joinedRecords.ts';
import { loadItemPictures, loadOwnPicture } from '../summary/pictures.ts';
import { AccountAddress, type AddressCopy } from './accountAddress.ts';
import { AppointmentRecurrence } from './appointments/appointmentRecurrence.ts';
import { confirmNewRule } from './appointments/confirmNewRule.ts';
import { isReportOf } from './callReport.ts';
import { CardProgress } from './cardProgress.ts';
import { PossibleDuplicates } from './duplicates.ts';
import { FormNavigation } from './formNavigation.ts';
import { withdrawNewDetails } from './newDetails.ts';
import { NewerVersions } from './newerVersions.ts';
import { addPicture } from './newPicture.ts';
import { Objectives } from './objectives.ts';
import { RelatedLists } from './relatedLists.ts';
import { handOverSaved } from './savedRecord.ts';
import { findSubject, type Subject } from './subject.ts';
import '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import '../../kestrix-composites/kx-vkm/form-footer/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import './styles.css';

/** State that is restored when the user returns, for example from a picker or from an item of the record. */
interface RestorableState {
  childIndex: number;
  scrollTop: number;
  /** True if the form was showing possible duplicates of the record. */
  showsDuplicates: boolean;
  addressCopy: AddressCopy | undefined;
  /** The wrap-up of an interaction. The form contains the fields of both. */
  wrapUp: model.Row;
}

const panelsByType = {
  error: { type: 'error', title: 'form.MISSING_TITLE', message: 'form.MISSING_MESSAGE' },
  erroroffline: { type: 'erroroffline', title: 'form.OFFLINE_TITLE', message: 'form.OFFLINE_MESSAGE' },
} as const;

/**
 * Maximum time that a form waits for the company's scripts, in milliseconds. Without waiting, fields could appear or
 * disappear while the user is tapping.
 */
const scriptTimeout = 400;

/** Fields that the server analyzes for suggestions after they are saved. */
const analysedFields: Readonly<Record<string, string | undefined>> = {
  callReports: 'ActivityMtgMinutes',
  appointments: 'ActivityDescription',
};

/**
 * Creates or edits a record, or an item of one of its child collections. The router creates a new instance for each
 * visit.
 */
export default class EditViewModel extends RecordScreen<'edit', RestorableState> {
  readonly translate = say;
  readonly inSentence = toMidSentence;
  readonly nameForm = getFormTitle;
  readonly form = observable<RecordForm | undefined>(undefined);
  /** Until this is true, the form is laid out but invisible. */
  readonly isReady = observable(false);
  readonly showSaveProgress = observable(false);
  /** Possible duplicates of a new record. They replace the form until the user has chosen. */
  readonly duplicates = observable<PossibleDuplicates | undefined>(undefined);
  readonly relatedLists = new RelatedLists();
  readonly parts = computed(() => makeFormParts(this.form.value?.sections.value ?? [], this.#childName));
  readonly cardScan = new CardProgress();
  readonly loading = computed(() => !this.isReady.value && !this.renderState.value && !this.cardScan.isRunning.value);
  readonly missingPanels = computed(() => (this.renderState.value ? [panelsByType[getFailurePanelType()]] : []));
  readonly errorSummary = computed(() => {
    const count = this.form.value?.errorCount.value ?? 0;
    if (count === 0) return '';
    return count === 1 ? say('form.FAULT') : say('form.FAULTS', count);
  });

  readonly #childName = this.routerState.childObject?.name;
  readonly #isNew = this.#isCreation();

  readonly #title = computed(() => {
    const label = this.entity.value?.labelSingular;
    return label ? this.getTitle(this.#isNew ? 'new' : 'edit', label) : '';
  });
  readonly slimHeaderProps = {
    primaryAction: { icon: 'chevron_left' },
    title: computed(() => (this.duplicates.value ? say('labels.POSSIBLE_DUPLICATES') : this.#title.value)),
    secondaryAction: {
      label: computed(() => say(this.showSaveProgress.value ? 'labels.saving' : 'labels.save')),
      busy: this.showSaveProgress,
      hidden: computed(() => this.form.value?.isSaveDisabled.value ?? false),
      rendered: computed(() => this.isReady.value && !this.renderState.value && !this.duplicates.value),
    },
    objectName: this.routerState.objectName,
  };

  #visit: ScreenVisit | undefined;
  #page: HTMLElement | undefined;
  /** True when the screen is being left. Another tap on Save would go back one screen too far. */
  #isLeft = false;
  /** True while saving, which continues if the user leaves. */
  #isCommitting = false;
  /** The checks that run before a save. Aborted if the user goes back instead of waiting for them. */
  #checks = new AbortController();
  readonly #wayBack = new WayBack();
  /** Sections whose items already show the records that they refer to. */
  readonly #joinedSections = new WeakSet<object>();
  /** The record that the form was opened from. */
  readonly #opener = getCurrentRow();
  #versions: NewerVersions | undefined;
  /** Resolves when all new pictures are stored. */
  #pictures: Promise<unknown> = Promise.resolve();

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#visit = visit;
    this.#page = page;
    overrideBackButton(visit, this.back);
    callPageElement('askCorvane', 'hide');
    document.scrollingElement?.scrollTo(0, 0);
    const returned = this.#receiveReturned(visit.stateId);
    withdrawNewDetails(visit.stateId);
    // The script results in the store may belong to a record that the user has only looked at.
    if (!returned && this.routerState.type === Constants.ROUTER_STATE_CREATE) {
      state.store.dispatch(actions.resetScriptState());
    }
    if (this.routerState.contextParams?.businessCard && !returned) {
      this.cardScan.follow(visit);
      this.entity.value = await getEntityDetails(this.entityName);
    }
    const [entity, form, subject] = await Promise.all([
      getEntityDetails(this.entityName, this.#childName),
      RecordForm.load(visit, this.#formOptions),
      returned ?? this.findSubject(visit),
    ]);
    if (visit.isOver) return;
    this.entity.value = entity;
    announce(this.getTitle(this.#isNew ? 'new' : 'edit', entity.labelSingular));
    if (!subject || !isRowUpdatable(subject.row)) {
      this.renderState.value = 'error';
      return;
    }
    form.edit(subject.row, subject.childIndex);
    if (subject.blank) form.edits.begin(subject.blank);
    this.isReady.value = returned !== undefined;
    this.form.value = form;
    this.#followForm(form, visit, returned?.linked);
    const versions = new NewerVersions(form, visit, subject.readNewer);
    this.#versions = versions;
    const refreshWhenOnline = () => {
      if (util.Utility.isOffline()) return;
      fetchFormLists(this.routerState.objectName, form.row);
      void this.#loadNewerVersion(form, visit, versions);
    };
    visit.onEnd(followNetwork(refreshWhenOnline));
    void storeFormLists(this.routerState.objectName);
    const isChoosing = returned && this.routerState.showsDuplicates;
    const duplicates = isChoosing && (await PossibleDuplicates.show(visit, this.routerState, subject.row));
    if (visit.isOver) return;
    if (duplicates) this.#showDuplicates(duplicates);
    else if (returned) this.#resume(form, visit, returned.filledFields);
    else await this.#runFirstScripts(form, visit, subject.entered);
    await this.#loadNewerVersion(form, visit, versions);
  }

  get #formOptions(): FormOptions {
    return {
      request: this.routerState,
      childName: this.#childName,
      isNewItem: this.#isNew && this.#childName !== undefined,
      suggestedValues: this.routerState.contextParams?.suggestionPayload,
      hiddenFields: this.hiddenFields,
      ...this.validationOptions,
    };
  }

  /** Keeps everything around the fields up to date. `linked` are records that the user has picked for related lists. */
  #followForm(form: RecordForm, visit: ScreenVisit, linked: ReturnedRecord['linked'] = []): void {
    protectUnsavedInput(visit, this.#wayBack, () => {
      const row = this.getTypedRow(form);
      return {
        isUnsaved: form.edits.hasUnsavedChanges(row),
        title: this.#title.peek(),
        parameters: { childIndex: form.childIndex },
        form: { row, state: form.state },
      };
    });
    this.recurrence.follow(form, visit);
    visit.onEnd(followTimeZone(() => this.#showAgain(form)));
    this.prepareForm(form, visit);
    // Saves the picked records before the related lists are loaded, so that the lists contain them.
    void saveReturnedRecords(`${visit.stateId}-related`, linked).then(() => this.relatedLists.follow(form, visit));
    // Changed values of the record may result in another layout.
    visit.onEnd(form.sections.subscribe(() => this.#loadLinkedData(form, visit)));
    this.#loadLinkedData(form, visit);
    checkAndDisableCopyPaste();
    this.accountAddress.copy = this.routerState.addressCopy;
    this.#updateAccountAddress();
  }

  /** Continues a form after the user has returned to it, for example from a picker that has filled in these fields. */
  #resume(form: RecordForm, visit: ScreenVisit, filledFields: readonly string[]): void {
    // The form may have been restored from an earlier run of the app, so its lists of values have to be loaded again.
    fetchFormLists(this.routerState.objectName, form.row);
    form.runScriptsOf([
      ...filledFields,
      ...form.clearDeletedReferences(),
      // The user may return from the form of an item. Items have no items of their own.
      ...(this.#childName ? [] : [...form.row.getDefinition().children.keys()]).filter(
        (name) => name in form.row.getChanges(),
      ),
    ]);
    // The lower fields of a long form appear a moment after the first ones.
    if (document.scrollingElement) returnTo(document.scrollingElement, this.routerState.scrollTop ?? 0, visit.ended);
  }

  /** Runs the scripts of a form that has just been opened, and shows it when they have ended or take too long. */
  async #runFirstScripts(form: RecordForm, visit: ScreenVisit, entered: EnteredInput | undefined): Promise<void> {
    const scripts = form
      .runPageScripts(...(this.#isNew ? (['onLoad'] as const) : (['onLoad', 'onEdit'] as const)))
      .then(() => entered && form.runScriptsOfInput(entered));
    await Promise.race([scripts, passTime.current(scriptTimeout, visit.ended)]);
    this.isReady.value = true;
    if (this.#isNew) this.#focusFirstEmptyField();
    await scripts;
  }

  async #loadNewerVersion(form: RecordForm, visit: ScreenVisit, versions: NewerVersions): Promise<void> {
    // A record that is being saved must stay as the user has confirmed it.
    const isFixed = () => this.showSaveProgress.peek() || this.duplicates.peek() !== undefined;
    if (!(await versions.load(isFixed))) return;
    this.recurrence._renderContent();
    this.#loadPictures(form, visit);
    this.#updateAccountAddress();
  }

  protected override close(): void {
    const { currentStateId, routerState } = this;
    // The user can return to this form if they went on to another screen, or if the server refuses their changes.
    const canReturn = VkRouter.getInstance().localStore.get(currentStateId) !== undefined;
    const form = canReturn || this.#isCommitting ? this.form.peek() : undefined;
    form?.park();
    state.store.dispatch(actions.resetScriptState());
    if (!form) return;
    parkedRow.put(form.row, currentStateId);
    if (!canReturn) form.reopen = this.#wayBack.reopen;
    routerState.showsDuplicates = this.duplicates.peek() !== undefined;
    routerState.childIndex = form.childIndex;
    routerState.addressCopy = this.accountAddress.copy;
    routerState.scrollTop = document.scrollingElement?.scrollTop ?? 0;
  }

  protected getTitle(verb: 'new' | 'edit', label: string): string {
    return getFormTitle(verb, label);
  }

  /** The type whose name the user sees. */
  protected get entityName(): string {
    return this.routerState.objectName;
  }

  /** Fields to leave out, even if the layout contains them. */
  protected get hiddenFields(): readonly string[] {
    return [];
  }

  protected get validationOptions(): ValidationOptions {
    return {};
  }

  /** Lets a subclass extend its form. Called each time the form opens. */
  protected prepareForm(_form: RecordForm, _visit: ScreenVisit): void {}

  /** Returns the record that has the items of a child collection. A subclass may also show items of another record. */
  protected findHolder(_childName: string, row: model.Row): model.Row {
    return row;
  }

  /** Returns the record with everything that the user has typed, also while it's being saved. */
  protected getTypedRow(form: RecordForm): model.Row {
    return form.row;
  }

  protected findSubject(visit: ScreenVisit): Promise<Subject | undefined> {
    return findSubject(visit, this.routerState);
  }

  /** Returns undefined if saving failed. The user has already got a message. */
  protected saveRecord(form: RecordForm, visit: ScreenVisit): Promise<model.Row | undefined> {
    const { objectName, childObject } = this.routerState;
    const fieldName = childObject ? undefined : analysedFields[objectName];
    const request: actions.CommitRequest = {
      ...this.routerState,
      ...(fieldName && { sendSuggestion: { fieldName } }),
    };
    return commitForm(visit.stateId, form, request, { onStored: this.handleStored });
  }

  /**
   * Removes the reported call from the calls to log right away, since the app may end before the server has answered.
   */
  protected readonly handleStored = (key: unknown): void => {
    const report = this.form.peek()?.row;
    if (this.#reportedCall && report) rememberReport(this.#reportedCall, report, key);
  };

  get #reportedCall(): model.Row | undefined {
    return this.#opener && isReportOf(this.#opener, this.routerState) ? this.#opener : undefined;
  }

  readonly itemValueChange = ({ detail }: CustomEvent<FormItemValueChangeDetail>): void => {
    this.form.peek()?.change(detail);
    if (detail.name === 'ActivityStartDate') this.recurrence.handleMoved();
    else if (detail.name === 'ActivityEndDate') this.recurrence.updateSummary();
    this.#updateAccountAddress();
  };

  readonly addressItemValueChange = ({ detail }: CustomEvent<AddressItemValueChangeDetail>): void =>
    this.form.peek()?.changeAddress(detail);

  /** Adds a picture to the record, so that both are sent to the server together. */
  readonly childDispatch = ({ detail }: CustomEvent<PictureDetail>): void => {
    const [form, visit] = [this.form.peek(), this.#visit];
    if (form && visit) this.#pictures = Promise.all([this.#pictures, addPicture(visit, form, detail)]);
  };

  readonly navigation = new FormNavigation(
    {
      currentStateId: this.currentStateId,
      routerState: this.routerState,
      findHolder: (childName, row) => this.findHolder(childName, row),
      onChanged: () => this.#updateAccountAddress(),
    },
    () => this.form.peek(),
  );
  readonly objectives = new Objectives(() => this.form.peek());
  readonly accountAddress = new AccountAddress();
  readonly recurrence = new AppointmentRecurrence();

  readonly tryAgain = (): void => this._resetViewModel(this.currentStateId);

  readonly back = (): void => {
    const duplicates = this.duplicates.peek();
    if (duplicates && !this.#isCommitting) {
      logGesture(Constants.DUPLICATE_LIST_BACK_ACTION, this.routerState.objectName);
      duplicates.close();
      this.duplicates.value = undefined;
      return;
    }
    const [form, visit] = [this.form.peek(), this.#visit];
    commitFocusedField();
    // Changes that are being saved aren't lost: if the server refuses them, the form opens again.
    const discard = () => {
      discardPreparedRecord();
      this.#leave();
    };
    const isChecking = this.showSaveProgress.peek() && !this.#isCommitting;
    if (form && visit && !this.#isCommitting && (form.isUnsaved || (isChecking && form.row.isNewRow()))) {
      // Nothing must be saved while the user decides.
      this.#checks.abort();
      this.showSaveProgress.value = false;
      askToDiscard(visit, discard);
    } else {
      this.#leave();
    }
  };

  #leave(): void {
    const { objectName, childObject } = this.routerState;
    logGesture(Constants.EDIT_BACK_ACTION, objectName, childObject && { childObjectName: childObject.name });
    // If the record is being saved, the assistant is notified afterwards.
    if (!childObject?.isParentEdit && !this.#isCommitting) setMessageToBot(false);
    handleNavigation(Constants.NAVIGATION_ACTION_BACK, objectName);
  }

  readonly save = async (event: Event): Promise<void> => {
    event.preventDefault();
    const [form, visit, versions] = [this.form.peek(), this.#visit, this.#versions];
    if (!form || !visit || !versions || this.showSaveProgress.peek() || this.#isLeft) return;
    commitFocusedField();
    // Stores the latest input as a draft, since the app may end before the device has queued everything.
    setInputStored(visit.stateId, false);
    this.showSaveProgress.value = true;
    this.#checks = new AbortController();
    const { signal } = this.#checks;
    try {
      await this.#pictures;
      const updateRecurrence = () => {
        this.recurrence._renderContent();
        this.recurrence.update();
      };
      if (!(await versions.mergeNewest(updateRecurrence))) return;
      const isValid = await form.check();
      if (signal.aborted) return;
      if (!isValid) {
        this.#focusFirstError();
        return;
      }
      const duplicates = await PossibleDuplicates.find(visit, this.routerState, form.row);
      if (visit.isOver || signal.aborted) return;
      if (duplicates) {
        this.#showDuplicates(duplicates);
        return;
      }
      const isConfirmed = await confirmNewRule(form.row, visit.ended);
      if (isConfirmed && !visit.isOver && !signal.aborted) await this.#commit(form, visit);
    } finally {
      // After the save, the form is still visible until the next screen is ready.
      if (!this.#isLeft && !signal.aborted) this.showSaveProgress.value = false;
    }
  };

  readonly chooseDuplicate = (_event: Event, { data }: { readonly data: TemplateItem }): void => {
    const form = this.form.peek();
    if (form) void this.duplicates.peek()?.choose(data, form);
  };

  readonly createAnyway = (): void => {
    const [form, visit] = [this.form.peek(), this.#visit];
    if (form && visit) void this.duplicates.peek()?.createAnyway(() => this.#commit(form, visit));
  };

  /**
   * Creates the fields again after the phone has changed its time zone. Otherwise, they would show times of the
   * previous zone, but save new ones in the current zone.
   */
  #showAgain(form: RecordForm): void {
    commitFocusedField();
    form.refreshTimes();
    this.form.value = undefined;
    this.form.value = form;
  }

  #loadLinkedData(form: RecordForm, visit: ScreenVisit): void {
    this.#loadPictures(form, visit);
    for (const section of form.sections.peek()) {
      if (section.kind !== 'child' || this.#joinedSections.has(section)) continue;
      this.#joinedSections.add(section);
      showJoinedRecords(
        visit,
        this.routerState.objectName,
        describeLinkItems(section, () => form.row),
      );
    }
  }

  #loadPictures({ sections, row }: RecordForm, visit: ScreenVisit): void {
    for (const section of sections.peek()) {
      if (section.kind === 'child') void loadItemPictures(visit, section, row);
      for (const field of formFieldsOf(section)) {
        if (field.rawDisplayType === 'avatar') void loadOwnPicture(field, this.routerState.objectName, row);
      }
    }
  }

  #updateAccountAddress(): void {
    const [form, visit] = [this.form.peek(), this.#visit];
    if (form && visit) void this.accountAddress.update(visit, form);
  }

  #showDuplicates(duplicates: PossibleDuplicates): void {
    this.duplicates.value = duplicates;
    document.scrollingElement?.scrollTo(0, 0);
    // The Save button has disappeared, and the focus with it.
    document.getElementById('globalBody')?.focus({ preventScroll: true });
  }

  async #commit(form: RecordForm, visit: ScreenVisit): Promise<void> {
    this.#isCommitting = true;
    // Stores the latest input as a draft, since the app may end before the device has queued everything.
    setInputStored(visit.stateId, false);
    const isSaved = await this.#saveForm(form, visit).finally(() => {
      this.#isCommitting = false;
    });
    if (!isSaved) {
      setInputStored(visit.stateId, false);
      return;
    }
    // The user may have left while the record was being saved.
    if (visit.isOver) {
      if (form.reopen) this.#forget(form);
      return;
    }
    this.#isLeft = true;
    handleNavigation(NAVIGATION_ACTION_BACK, this.routerState.objectName, undefined, EDIT_BACK_ACTION);
  }

  async #saveForm(form: RecordForm, visit: ScreenVisit): Promise<boolean> {
    const { childObject } = this.routerState;
    if (childObject && !(await commitChildForm(visit.stateId, form, childObject.name))) return false;
    if (childObject?.isParentEdit) {
      // The form of the parent record continues with the item, and saves it.
      this.#opener?.setCurrentValues(form.row.currentValues);
      if (this.#opener && !this.#isNew) rememberEditedItem(this.#opener, form.describeItem(childObject.name));
      return true;
    }
    const isChanged = form.row.isNewRow() || form.edits.hasChanges(form.row);
    const hasOccurrences = isSeries(form.row);
    // Lists would otherwise show a new series on a day that its rule leaves out, until they get its appointments.
    const wasSeries = form.row.getSnapshot()?.RecurRecType === 'S';
    const firstTimes = wasSeries ? undefined : findFirstTimes(form.row);
    if (firstTimes) {
      Object.assign(form.row.currentValues, firstTimes);
      form.refreshTimes();
    }
    const saved = await this.saveRecord(form, visit);
    if (saved && this.#reportedCall) {
      settleReportedCall(this.#reportedCall, saved);
      // The user may have closed the question about it, and written the report again.
      void removeDraftsOfForm(this.#wayBack);
    } else this.handleStored(undefined);
    if (saved && hasOccurrences) noteSeries(saved.getPrimaryKeyValue());
    if (saved) await handOverSaved(visit.stateId, saved, this.routerState, isChanged);
    return saved !== undefined;
  }

  /** Discards a form that was kept in case the server refused it. */
  #forget(form: RecordForm): void {
    form.unpark();
    parkedRow.take(this.currentStateId);
  }

  #receiveReturned(stateId: string): (Subject & Pick<ReturnedRecord, 'linked' | 'filledFields'>) | undefined {
    const { childIndex = -1 } = this.routerState;
    const childName = this.#childName;
    // Discards the key: the index already identifies the item, and no other form must use the key.
    parkedItemKey.take();
    const returned = receiveReturnedRecord(stateId, (row) =>
      childName ? row.getChildRow(childName, childIndex) : row.currentValues,
    );
    return returned && { ...returned, childIndex };
  }

  /** Returns whether the form is for a new record or item. The assistant has its own action type for these. */
  #isCreation(): boolean {
    const { type, props, childObject } = this.routerState;
    const actionTypes = [props?.botActionType, childObject?.botActionType];
    return (childObject?.type ?? type) === ROUTER_STATE_CREATE || actionTypes.includes(NAVIGATION_ACTION_BOT_CREATE);
  }

  /** Lets users with a keyboard type right away. On a phone, the keyboard would cover the form. */
  #focusFirstEmptyField(): void {
    if (!matchMedia('(pointer: fine)').matches) return;
    requestAnimationFrame(() => {
      const page = this.#page;
      if (!page || !document.activeElement?.contains(page)) return;
      const fields = page.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
        'kx-vkm-input-text input, kx-vkm-input-text-area textarea',
      );
      [...fields]
        .find(({ value, disabled, readOnly }) => !value && !disabled && !readOnly)
        ?.focus({ preventScroll: true });
    });
  }

  #focusFirstError(): void {
    logGesture(Constants.EDIT_SAVE_VALIDATION_FAILED, this.routerState.objectName);
    requestAnimationFrame(() => {
      const field = this.#page?.querySelector('.vkm-form-eleme-invalid');
      field?.scrollIntoView({ block: 'center' });
      field?.querySelector<HTMLElement>('input, textarea, button')?.focus({ preventScroll: true });
    });
  }
}
