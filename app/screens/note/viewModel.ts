/*
 * Runs the screen on which a note of a record is created or edited, also with text scanned from a
 * photo. Opening takes the current row, loads its details if it came from a list, and fills the
 * observables and the editor; `isReady` turns true after that. The editor's DOM holds the text, so
 * checks for changes read it again and compare it with `#noteTxt` and `#initialSettings`. Saving
 * writes text and codes into the row, either directly for a parent that is being edited or through
 * `saveItem`, and then navigates back.
 */
import { computed, observable } from 'kxs/kxobservable';
import { actions, type model, state, util } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { handleAttachmentException, handleScanException, takePhotoFromGallery } from '../../device/deviceUtils.ts';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { showAlert, showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/note.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { findChildItems } from '../../navigation/recordFacts.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import { type ItemSave, saveItem } from '../../recordActions/saveItem.ts';
import { protectUnsavedInput } from '../../records/drafts/protectUnsavedInput.ts';
import { readNewerRecord } from '../../records/readRecord.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { getItemFailureText, showRefusal, WayBack } from '../../records/saving/refusedSave.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { copyForForm } from '../../records/shownRecord.ts';
import { announce, messageLevel } from '../../shell/accessibility.ts';
import { isFeatureEnabled } from '../../shell/developerSettings.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import type { Values } from '../../templates/record.ts';
import {
  discardPreparedRecord,
  findFormNotice,
  setMessageToBot,
} from '../../templates/suggestions/assistantHandover.ts';
import { VKErrors } from '../../vocabulary/errors.ts';
import { Constants } from '../../vocabulary/index.ts';
import { appendText, readNote, toEditable } from './noteMarkup.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/form-footer/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

interface NoteType {
  readonly Meaning: string;
  readonly MappedLookupCode: string;
}

/** The server's codes. */
const noteTypes = ['GENERAL', 'SPECIAL', 'REFERENCE'] as const;

/** The user's input, in case the server refuses it after they have left. */
interface RestorableState {
  /**
   * The markup comes from `readNote`, so it has to pass through `toEditable` again before it is
   * shown.
   */
  draft: { readonly markup: string; readonly type: string; readonly isPrivate: boolean };
}

/**
 * Selecting everything and collapsing the range puts the cursor behind the last node, even if the
 * editor's nodes have just been replaced.
 */
function moveCursorToEnd(editor: HTMLElement): void {
  const selection = getSelection();
  selection?.selectAllChildren(editor);
  selection?.collapseToEnd();
}

/** Creates or edits a note of a record. The record contains the change only while it is being saved. */
export default class NoteViewModel extends RecordScreen<'note', RestorableState> {
  readonly translate = say;
  /**
   * Read once per instance, so a changed setting applies to instances that are created afterwards.
   */
  readonly enableTextscan = util.Utility.isOnDevice() && isFeatureEnabled('enableTextscan');

  /** Name of the record to which the note belongs, so that users notice if it's the wrong one. */
  readonly recordName = observable('');
  /** True when the record and its note are loaded. */
  readonly isReady = observable(false);
  /**
   * Kept up to date by `onNoteInputChange`, because the editor's DOM isn't observable.
   */
  readonly isEmpty = observable(true);
  readonly recordUpdatable = observable(true);
  readonly showSaveProgress = observable(false);
  readonly showNoteTypeStrip = observable(false);
  readonly isPrivate = observable(false);
  /** Names of the attributes that users can set here. Some companies' notes have no kind or no visibility. */
  readonly choices = observable<readonly ('NoteTypeCode' | 'VisibilityCode')[]>([]);
  readonly noteCreationDate = observable('');
  readonly noteLastUpdateDate = observable('');
  readonly noteType = {
    lovData: noteTypes.map((code): NoteType => ({ Meaning: say(`note.${code}`), MappedLookupCode: code })),
    name: 'NoteTypeCode',
    value: observable('GENERAL'),
  };

  readonly #isNew = this.routerState.actionType === 'create';
  /**
   * Independent of `#isNew`. If only this one is true, the note is looked up among the record's
   * items like an existing one, but still treated as unsaved.
   */
  readonly #isByAssistant = this.routerState.botActionType === Constants.NAVIGATION_ACTION_BOT_CREATE;

  /**
   * While the strip is open, the label names the setting instead of the chosen kind. A code that
   * isn't in `noteTypes` gets the same general label.
   */
  readonly typeLabel = computed(() => {
    const chosen = this.noteType.lovData.find(({ MappedLookupCode }) => MappedLookupCode === this.noteType.value.value);
    return this.showNoteTypeStrip.value || !chosen ? say('note.TYPE') : chosen.Meaning;
  });
  /** Says who can read the note now, not what a tap would change. */
  readonly visibility = computed(() => say(this.isPrivate.value ? 'note.PRIVATE' : 'note.SHARED'));
  readonly slimHeaderProps = {
    primaryAction: { icon: 'chevron_left' },
    title: say(this.#isNew || this.#isByAssistant ? 'labels.newNote' : 'labels.editNote'),
    secondaryAction: {
      label: computed(() => {
        if (this.showSaveProgress.value) return say('labels.saving');
        return say(this.#isNew ? 'labels.create' : 'labels.save');
      }),
      busy: this.showSaveProgress,
      rendered: computed(() => this.isReady.value && this.recordUpdatable.value),
    },
    objectName: `${this.routerState.objectName}-note`,
  };

  #visit: ScreenVisit | undefined;
  #editor: HTMLElement | undefined;
  /**
   * The row that a save writes to. With `isParentEdit` it is the parent's own row, otherwise a
   * form copy, or the newer record that `#showNewer` has read.
   */
  #row: model.Row | undefined;
  /** Only set while the note is being saved. */
  #save: ItemSave | undefined;
  /** Text of the note when the editor opened. A save only writes the text if it has changed since then. */
  #noteTxt = '';
  /** The kind and visibility of the note before the user has changed them. */
  #initialSettings = '';
  /**
   * Shared by `#protectInput` and the message about a refused save, which uses it to reopen the
   * form.
   */
  readonly #wayBack = new WayBack();

  /**
   * Sets `#visit` and `#editor` first, because `_getNoteValues` and the methods it calls depend on
   * them. A record with the assistant's note is shown directly even if its definition is a list's,
   * since that note isn't saved yet and a loaded record wouldn't contain it.
   */
  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#visit = visit;
    overrideBackButton(visit, this.back);
    this.#editor = page?.querySelector<HTMLElement>('#editableDiv') ?? undefined;
    callPageElement('askCorvane', 'hide');
    document.scrollingElement?.scrollTo(0, 0);
    checkAndDisableCopyPaste();
    const row = getCurrentRow();
    if (!row) throw new Error('No record was opened');
    const notice = findFormNotice();
    if (notice) showMessage({ message: notice, type: 'MESSAGE_TYPE_INFO' });
    // Lists load records without their child items.
    if (row.getDefinition().getViewType() === 'list' && !this.#isByAssistant) this.#load(visit, row);
    else this._getNoteValues(row);
  }

  /**
   * Leaves the input in the route's state, where `#restore` finds it if the screen opens with that
   * state again. Before `isReady`, the editor doesn't contain the note yet, and a draft taken then
   * would replace the note with nothing.
   */
  protected override close(): void {
    if (this.#editor && this.isReady.peek()) this.routerState.draft = this.#describeDraft(this.#editor);
  }

  #describeDraft(editor: HTMLElement): RestorableState['draft'] {
    return { markup: readNote(editor), type: this.noteType.value.peek(), isPrivate: this.isPrivate.peek() };
  }

  /**
   * Asks before leaving only if the form is ready, has been edited and isn't being saved. During a
   * save, it leaves at once; `save` goes on and reports the outcome itself.
   */
  readonly back = (): void => {
    const [visit, editor] = [this.#visit, this.#editor];
    const isChanged = this.isReady.peek() && editor !== undefined && this.#isEdited(editor);
    const discard = () => {
      discardPreparedRecord();
      this.#cancel();
    };
    if (visit && isChanged && !this.showSaveProgress.peek()) askToDiscard(visit, discard);
    else this.#cancel();
  };

  /** For a new note, only the text counts. Without it, there's nothing to lose. */
  #isEdited(editor: HTMLElement): boolean {
    // If an existing note goes from `GENERAL false` to `GENERAL true`, it counts as edited
    // although its text is the same. For a new note, that change alone doesn't. The assistant's
    // note counts as edited from the start if it has any content, because its text isn't taken
    // over into `#noteTxt`.
    return readNote(editor) !== this.#noteTxt || (!this.#isNew && this.#settings !== this.#initialSettings);
  }

  /**
   * Joins both settings, for example to `SPECIAL true`, so that a single comparison covers them.
   */
  get #settings(): string {
    return `${this.noteType.value.peek()} ${this.isPrivate.peek()}`;
  }

  #cancel(): void {
    logGesture(Constants.NOTE_CANCEL_ACTION, this.routerState.objectName);
    // If the note is being saved, the assistant is notified afterwards.
    if (!this.routerState.isParentEdit && !this.showSaveProgress.peek()) setMessageToBot(false);
    this.#leave();
  }

  readonly tryAgain = (): void => this._resetViewModel(this.currentStateId);

  /**
   * Changes made by scripts don't fire input events, so code that replaces or extends the editor's
   * content has to call this itself, as `scanNote`, `_getNoteValues` and `#showNewer` do.
   */
  readonly onNoteInputChange = (): void => {
    this.isEmpty.value = !this.#editor || readNote(this.#editor) === '';
  };

  readonly toggleNoteTypeStrip = (): void => {
    this.showNoteTypeStrip.value = !this.showNoteTypeStrip.peek();
    logGesture(Constants.NOTE_TOGGLE_TYPE_STRIP, this.routerState.objectName);
  };

  readonly chooseNoteType = (_event: Event, { data: type }: { readonly data: NoteType }): void => {
    this.noteType.value.value = type.MappedLookupCode;
    this.showNoteTypeStrip.value = false;
    logGesture(Constants.NOTE_TYPE_SELECTION, this.routerState.objectName, { VALUE: type.MappedLookupCode });
  };

  readonly toggleNotePrivacy = (): void => {
    this.isPrivate.value = !this.isPrivate.peek();
    // Read after the change, so the announcement gives the new visibility.
    announce(this.visibility.peek());
    logGesture(Constants.NOTE_TOGGLE_PRIVACY, this.routerState.objectName);
  };

  /**
   * Does nothing until the note is loaded, or while another save is running. An empty note is
   * rejected before anything is written to the row.
   */
  readonly save = async (event: Event): Promise<void> => {
    event.preventDefault();
    const [row, editor, visit] = [this.#row, this.#editor, this.#visit];
    if (!row || !editor || !visit || this.showSaveProgress.peek()) return;
    // The text is read once, here. The kind and visibility are read later, when `#write` runs.
    const text = readNote(editor);
    if (!text) {
      showAlert({ message: say('note.EMPTY_NOTE') });
      return;
    }
    const { objectName, childName, isParentEdit } = this.routerState;
    logGesture(Constants.NOTE_SAVE_ACTION, objectName);
    // The row is the parent's own, not a copy, so the change is in the parent's input as soon as
    // it is written. No save starts here.
    if (isParentEdit) {
      this.#write(row, text);
      this.#leave();
      return;
    }
    this.showSaveProgress.value = true;
    // Stays false if `saveItem` throws, so the `finally` block ends the progress display and the
    // user can try again.
    let isSaved = false;
    try {
      isSaved = await saveItem(row, {
        stateId: visit.stateId,
        objectName,
        childName,
        write: () => this.#write(row, text),
        // `#protectInput` adds these details to its description of the input, which connects the
        // input with the running save.
        onSaving: (save) => {
          this.#save = save;
        },
      });
    } finally {
      // After the save, the form is still visible until the next screen is ready.
      if (!isSaved) this.showSaveProgress.value = false;
    }
    if (!isSaved) {
      // The store keeps the outcome under a key made from the visit. For a state ID of `note-3`,
      // that is `note-3-commit`.
      const key = `${visit.stateId}-commit`;
      const message = getItemFailureText(state.store.getState().row[key]?.errorCode, childName);
      showRefusal({ id: key, message, reopen: this.#wayBack.reopen, row });
      return;
    }
    announce(say(`note.NOTE_${this.#isNew ? 'CREATED' : 'UPDATED'}_SUCCESS`), messageLevel.IMMEDIATE);
    setMessageToBot(true, row, visit.stateId);
    // The user may have gone back during the save. Navigating back again would then close a
    // different screen. The announcement and the assistant's message above don't depend on this.
    if (!visit.isOver) this.#leave();
  };

  /**
   * Appends the text of a photo to the note. Every failure goes to both handlers, as it can come
   * from picking the photo or from reading its text.
   */
  readonly scanNote = async (): Promise<void> => {
    try {
      const text = await this.takePhotoFromGallery();
      // Picking a photo takes a while, and the screen may have been left in the meantime.
      if (!this.#editor || this.#visit?.isOver) return;
      appendText(this.#editor, text);
      this.onNoteInputChange();
    } catch (error) {
      handleScanException(error);
      handleAttachmentException(error);
    }
  };

  /** Returns the text on a photo that the user picks. Rejects with a code from `VKErrors`, not an error object. */
  async takePhotoFromGallery(): Promise<string> {
    const { objectName } = this.routerState;
    try {
      const { recognizedText } = await takePhotoFromGallery({ quality: 50, shouldScanText: true });
      logGesture(Constants.TEXTSCAN_NOTE_CREATE, objectName);
      // Awaiting the rejection inside the `try` block sends a photo without text through the
      // `catch` block below. Such a photo is therefore logged twice, first as a scan and then as a
      // failure.
      return recognizedText || (await Promise.reject(VKErrors.TEXTSCAN_NO_INFORMATION_EXTRACT));
    } catch (error) {
      logGesture(Constants.TEXTSCAN_NOTE_FAIL, objectName);
      throw error;
    }
  }

  /**
   * Fetches the record's details and shows them once their store entry has settled. It follows the
   * entry before dispatching the request, so that no change is missed.
   */
  #load(visit: ScreenVisit, row: model.Row): void {
    const { stateId } = visit;
    const show = () => {
      const entry = state.store.getState().detail[stateId];
      // The entry can change again later. Showing it a second time would replace what the user has
      // typed, so the first settled answer is the one that counts.
      if (this.isReady.peek() || !state.isSettled(entry)) return;
      const [record] = entry.data?.rows ?? [];
      if (record) this._getNoteValues(record);
      else this.renderState.value = 'error';
    };
    visit.follow(({ detail }) => detail[stateId], show);
    const request = getRouteDefForDetailRow(this.routerState.objectName, row.currentValues, 'detail');
    void state.store.dispatch(actions.fetchDetail(stateId, request));
  }

  /**
   * The order matters. `#showItem` sets the values that edits are compared with, and `#restore`
   * puts a draft on top, so that a restored draft still counts as an edit. `isReady` follows when
   * the editor is filled, because `back` and `close` take it as the sign that the editor's content
   * is the user's.
   */
  _getNoteValues(row: model.Row): void {
    // A new note starts from an empty item, which `#showItem` turns into a shared note of the kind
    // `GENERAL`. An existing note that can't be found leads to the error state.
    const item = this.#isNew ? {} : this.#findItem(row);
    if (!item) {
      this.renderState.value = 'error';
      return;
    }
    this.#row = this.routerState.isParentEdit ? row : copyForForm(row, this.#isByAssistant);
    this.recordName.value = row.getPrimaryDisplayAttributeName();
    this.recordUpdatable.value = isRowUpdatable(row);
    const { attributes } = row.getDefinition().typeDefinition.children.get(this.routerState.childName) ?? {};
    // `#write` goes through the same list, so an attribute that isn't updatable is neither offered
    // nor written. Without a definition for the child, the list is empty.
    this.choices.value = (['NoteTypeCode', 'VisibilityCode'] as const).filter((name) =>
      attributes?.get(name)?.getUpdatable(),
    );
    this.#showItem(item);
    this.#restore();
    this.onNoteInputChange();
    this.isReady.value = true;
    this.#protectInput();
    // On a phone, the keyboard would cover a note that the user may only want to read.
    if (this.#isNew || matchMedia('(pointer: fine)').matches) this.#focusEditor();
    // Not awaited, so the form can be used while the request runs. A new note has no newer
    // version, and with `isParentEdit` the row holds the parent's unsaved input.
    if (!this.#isNew && !this.routerState.isParentEdit) void this.#showNewer(row);
  }

  /**
   * Also runs for a newer record, so it replaces the starting values that `#isEdited` compares
   * with, along with the displayed ones.
   */
  #showItem(item: Values): void {
    this.noteType.value.value = String(item.NoteTypeCode || 'GENERAL');
    this.isPrivate.value = item.VisibilityCode === Constants.NOTE_PRIVATE;
    // Taken from the observables after both are set, so that falling back to `GENERAL` for a
    // missing kind doesn't look like an edit.
    this.#initialSettings = this.#settings;
    this.#showDates(item);
    if (!this.#editor) return;
    const markup = FormattingService.getInstance().decodeBase64(String(item.NoteTxt ?? ''));
    // Cleaning can change the markup. The starting text is therefore read back from the editor
    // instead of taken from the record; otherwise, an untouched note could seem edited.
    this.#editor.replaceChildren(...toEditable(markup));
    // The assistant's note isn't saved yet.
    this.#noteTxt = this.#isByAssistant ? '' : readNote(this.#editor);
  }

  /**
   * Shows what other users have written since the record was opened, unless the user is already editing the note.
   * Otherwise, saving it would overwrite their text.
   */
  async #showNewer(row: model.Row): Promise<void> {
    const [visit, editor] = [this.#visit, this.#editor];
    // An entry that came from the server for this visit makes a second request unnecessary.
    const isNewest = state.store.getState().detail[visit?.stateId ?? '']?.isFromServer;
    if (!visit || !editor || isNewest || util.Utility.isOffline()) return;
    const request = getRouteDefForDetailRow(this.routerState.objectName, row.currentValues, 'detail');
    const newer = await readNewerRecord(visit, request);
    const item = newer && this.#findItem(newer);
    // Checked after the wait, because the user may have left, started a save or begun to type
    // since the request. Showing the newer note would then replace their input.
    if (!item || visit.isOver || this.showSaveProgress.peek() || this.#isEdited(editor)) return;
    // Compares the encoded texts. If they are equal, the row, the editor and the cursor stay as
    // they are.
    if (item.NoteTxt === this.#findItem(row)?.NoteTxt) return;
    // Replaced together with the text, so that a save writes into the record that the user sees.
    this.#row = newer;
    this.#showItem(item);
    this.onNoteInputChange();
    // Replacing the editor's nodes loses the cursor's position.
    if (document.activeElement === editor) moveCursorToEnd(editor);
  }

  /**
   * Waits a frame until the text is editable. If it got the focus earlier, it wouldn't accept input, and phones
   * wouldn't show a keyboard.
   */
  #focusEditor(): void {
    const frame = requestAnimationFrame(() => {
      if (!this.#editor) return;
      this.#editor.focus();
      moveCursorToEnd(this.#editor);
    });
    // Otherwise, an editor whose visit has ended within that frame could still take the focus.
    this.#visit?.onEnd(() => cancelAnimationFrame(frame));
  }

  #protectInput(): void {
    const [visit, editor] = [this.#visit, this.#editor];
    if (!visit || !editor) return;
    // The function reads the form whenever it is called, so it describes the input at that moment.
    // Until a save has started, `#save` is undefined, and spreading it adds nothing.
    protectUnsavedInput(visit, this.#wayBack, () => ({
      isUnsaved: this.#isEdited(editor),
      title: this.slimHeaderProps.title,
      parameters: { draft: this.#describeDraft(editor) },
      opener: this.#row,
      ...this.#save,
    }));
  }

  /**
   * Replaces only what is shown. `#noteTxt` and `#initialSettings` keep the record's values, so
   * the draft is still recognized as unsaved.
   */
  #restore(): void {
    const { draft } = this.routerState;
    if (!draft) return;
    this.noteType.value.value = draft.type;
    this.isPrivate.value = draft.isPrivate;
    this.#editor?.replaceChildren(...toEditable(draft.markup));
    // A draft is used once. If the screen closes again, `close` stores the current input instead.
    delete this.routerState.draft;
  }

  #showDates({ CreationDate, LastUpdateDate }: Values): void {
    // A new note has no creation date, so both dates stay empty. If only the update date is
    // missing, it is shown as an empty text.
    if (!CreationDate) return;
    const format = (date: unknown) => (date ? FormattingService.getInstance().formatDateTime(String(date)) : '');
    this.noteCreationDate.value = format(CreationDate);
    this.noteLastUpdateDate.value = format(LastUpdateDate);
  }

  /**
   * Returns undefined if the index doesn't point to an item. `_getNoteValues` then shows the error
   * state, and `#write` either adds a note or throws.
   */
  #findItem(row: model.Row): Record<string, unknown> | undefined {
    const { childName: name, itemKey } = this.routerState;
    const { items, index } = findChildItems(row, { name, ...(itemKey && { itemKey }) });
    return items[index];
  }

  /**
   * Adds an item for a new note, and for an assistant's note that the record no longer contains.
   * Otherwise it changes the existing item, and throws if that has disappeared. `save` passes the
   * text in, so that the editor isn't read again.
   */
  #write(row: model.Row, text: string): void {
    const { childName } = this.routerState;
    const existing = this.#isNew ? undefined : this.#findItem(row);
    // When a save is refused, the record loses the assistant's note.
    const isAdded = this.#isNew || (this.#isByAssistant && !existing);
    const item = isAdded ? row.getChildRow(childName, row.addNewChildRow(childName)) : existing;
    if (!item) throw new Error('The note no longer exists');
    // If the user only changes the kind from `GENERAL` to `SPECIAL`, the stored text isn't touched
    // and just the codes are written. An added item gets its text in any case.
    if (isAdded || text !== this.#noteTxt) item.NoteTxt = FormattingService.getInstance().encodeBase64(text);
    const codes = {
      NoteTypeCode: this.noteType.value.peek(),
      VisibilityCode: this.isPrivate.peek() ? Constants.NOTE_PRIVATE : Constants.NOTE_INTERNAL,
    };
    for (const name of this.choices.peek()) item[name] = codes[name];
  }

  #leave(): void {
    handleNavigation(Constants.NAVIGATION_ACTION_BACK, this.routerState.objectName);
  }
}
