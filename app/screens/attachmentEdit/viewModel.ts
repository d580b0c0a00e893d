/*
 * Runs the form with which a user adds a photo, video, recording, file or link to a record. Each
 * way of choosing a file ends in `#show`, which opens the preview, shows the fields and stores a
 * copy in the background, while a link only shows its fields. `save` checks the input, waits for
 * the stored copy and writes a child row, either into the parent's open form or through
 * `saveItem`. `#isAttached` and `#isLeaving` decide in `close` whether the stored file and the
 * input survive. Most steps wait for something, so they check afterwards whether the visit is
 * over.
 */
import { computed, observable } from 'kxs/kxobservable';
import { type model, state, util, webstore } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { doCapture, handleAttachmentException, takePhotoFromGallery, takeVideo } from '../../device/deviceUtils.ts';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { openActionSheet, showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/attachment.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { FormItemValueChangeDetail } from '../../kestrix-composites/kx-vkm/input-form/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { type ItemSave, saveItem } from '../../recordActions/saveItem.ts';
import { type AttachmentKind, kindOf } from '../../records/attachmentKind.ts';
import { protectUnsavedInput } from '../../records/drafts/protectUnsavedInput.ts';
import { setInputStored } from '../../records/drafts/unsavedScreens.ts';
import { commitFocusedField } from '../../records/form/commitFocusedField.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { getItemFailureText, showRefusal, WayBack } from '../../records/saving/refusedSave.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { readCurrentRecord } from '../../records/wholeRecord.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import { setMessageToBot } from '../../templates/suggestions/assistantHandover.ts';
import { VKErrors } from '../../vocabulary/errors.ts';
import { Constants } from '../../vocabulary/index.ts';
import { AttachmentFields } from './attachmentFields.ts';
import { ChosenFile, type DraftFile, type FileSource, maxMegabytes } from './chosenFile.ts';
import { SoundPanel } from './soundPanel.ts';
import { proposeTitle } from './titles.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/file-preview/index.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import '../../kestrix-composites/kx-vkm/form-footer/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

/**
 * `#methods` is a record over this union, so a new member doesn't compile until it has a handler
 * there.
 */
type AttachmentMethod = 'camera' | 'video' | 'gallery' | 'audio' | 'file' | 'url';

/** Returns the ways to add an attachment, for the action sheet. */
const getMethods = () =>
  [
    { id: 'camera', label: say('attachment.ATTACHMENT_TAKE_PHOTO'), icon: 'camera' },
    { id: 'video', label: say('attachment.ATTACHMENT_TAKE_VIDEO'), icon: 'video_on' },
    { id: 'gallery', label: say('attachment.ATTACHMENT_FROM_PHOTO_GALLERY'), icon: 'library_image' },
    { id: 'audio', label: say('attachment.ATTACHMENT_RECORD_AUDIO'), icon: 'file_music' },
    { id: 'file', label: say('attachment.ATTACHMENT_ON_MY_PHONE'), icon: 'card_sd' },
    { id: 'url', label: say('attachment.ATTACHMENT_ADD_URL'), icon: 'attachment' },
  ] as const satisfies readonly { readonly id: AttachmentMethod; readonly label: string; readonly icon: string }[];

/** Quality of photos, in percent. */
const quality = 50;

const showError = (message: KeyOf<typeof say>, ...values: readonly unknown[]) =>
  showAlert({ title: say('labels.ERROR'), message: say(message, ...values) });

/**
 * Gives a list of one item, or an empty list for undefined.
 */
const listOf = <Item>(item: Item | undefined): readonly Item[] => (item ? [item] : []);

/** The user's input, for when they come back to the screen. */
interface RestorableState {
  /**
   * Kept in the router state. `close` writes it for a return within the running app, and the
   * unsaved-input protection passes the same shape as a parameter.
   */
  draft: {
    /** A `DraftFile` if the app has ended in the meantime. */
    readonly file: ChosenFile | DraftFile | undefined;
    /**
     * Tells `#restore` which fields to show before it fills them.
     */
    readonly isLink: boolean;
    readonly fieldValues: AttachmentFields['values'];
  };
}

/** Adds a photo, a recording, a file or a link to a record. The record gets it only when the user saves. */
export default class AttachmentEditViewModel extends RecordScreen<'attachmentEdit', RestorableState> {
  readonly translate = say;
  // In a browser, users can't add links.
  readonly addText = say(util.Utility.isOnDevice() ? 'attachment.ADD' : 'attachment.ADD_FILE');
  /**
   * Also serves as a lock: `save` returns at once while this is true.
   */
  readonly showSaveProgress = observable(false);

  /**
   * The screen owns this file and has to call `end` on it, or its preview is never released.
   */
  readonly #file = observable<ChosenFile | undefined>(undefined);
  readonly #sound = observable<SoundPanel | undefined>(undefined);
  /** Undefined until the record is loaded. */
  readonly #fields = observable<AttachmentFields | undefined>(undefined);

  /**
   * The fields are published after the draft has been restored, so a ready form already contains
   * the earlier input.
   */
  readonly isReady = computed(() => this.#fields.value !== undefined);
  readonly files = computed(() => listOf(this.#file.value));
  readonly sounds = computed(() => listOf(this.#sound.value));
  readonly items = computed(() => this.#fields.value?.visibleFields.value ?? []);
  /**
   * Also tells whether the attachment is a link, since the URL field is visible only then.
   */
  readonly urlItem = computed(() => this.items.value.find(({ name }) => name === 'Url'));
  /**
   * The recording comes first, because `#stopRecording` sets the file before it removes the sound
   * panel. The panel therefore stays until the preview can replace it.
   */
  readonly currentDiv = computed(() => {
    if (this.#sound.value) return 'recordAudioDiv';
    return this.#file.value ? 'attachmentPreviewDiv' : 'addAttachmentDiv';
  });
  readonly slimHeaderProps = {
    primaryAction: { icon: 'chevron_left' },
    title: say(this.routerState.type === 'create' ? 'labels.newAttachment' : 'labels.editAttachment'),
    secondaryAction: {
      label: computed(() => say(this.showSaveProgress.value ? 'labels.saving' : 'labels.save')),
      busy: this.showSaveProgress,
      rendered: computed(() => this.items.value.length > 0),
    },
    objectName: `${this.routerState.objectName}-attachmentEdit`,
  };

  #visit: ScreenVisit | undefined;
  #row: model.Row | undefined;
  #picker: HTMLInputElement | undefined;
  /** True when the attachment is in the record, or is being saved with it. */
  #isAttached = false;
  /**
   * Set by `#leave` alone. It tells `close` that the user is finished here, and hasn't just moved
   * on to another screen.
   */
  #isLeaving = false;
  /** Only set while the attachment is being saved. */
  #save: ItemSave | undefined;
  readonly #wayBack = new WayBack();

  /**
   * The handlers that wait catch their own errors, which is why `callbackfun` can ignore the
   * returned promise.
   */
  readonly #methods: Readonly<Record<AttachmentMethod, () => void | Promise<void>>> = {
    camera: () => this.#capture('image', () => doCapture({ quality, source: 'CAMERA' })),
    gallery: () => this.#capture('image', () => takePhotoFromGallery({ quality, source: 'PHOTOS' })),
    video: () => this.#capture('video', async () => (await takeVideo()).url),
    audio: () => this.#prepareRecording(),
    // The chosen file arrives later, through `processFile`.
    file: () => this.#picker?.click(),
    url: () => this.#fields.peek()?.show(true),
  };

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#visit = visit;
    overrideBackButton(visit, this.back);
    this.#picker = page?.querySelector<HTMLInputElement>('#attachment-file') ?? undefined;
    callPageElement('askCorvane', 'hide');
    document.scrollingElement?.scrollTo(0, 0);
    checkAndDisableCopyPaste();
    const { objectName, childName } = this.routerState;
    const row = await readCurrentRecord(visit, objectName);
    // The user may have left while the record was loading.
    if (visit.isOver) return;
    if (!row || !isRowUpdatable(row)) {
      this.renderState.value = 'error';
      return;
    }
    this.#row = row;
    const fields = new AttachmentFields(row.getDefinition().typeDefinition, childName);
    // Must finish before the next line, which makes the form ready and its fields visible.
    await this.#restore(fields);
    this.#fields.value = fields;
    // The function is evaluated when a draft is needed, so it reads the current values. It takes
    // the file's `draft` description, because a `ChosenFile` with its preview can't outlive the
    // app. Spreading `#save` adds nothing while no save is running.
    protectUnsavedInput(visit, this.#wayBack, () => ({
      isUnsaved: this.#hasInput,
      title: this.slimHeaderProps.title,
      parameters: { draft: this.#describeDraft(fields, this.#file.peek()?.draft) },
      opener: row,
      ...this.#save,
    }));
  }

  protected override close(): void {
    const [file, fields] = [this.#file.peek(), this.#fields.peek()];
    // The user may have opened another screen, for example from a notification, and can come back.
    const isKept = this.#isAttached || !this.#isLeaving;
    // Keeps the `ChosenFile` itself, unlike the draft for an ended app, so that `reopen` can use
    // the same source again.
    if (fields && isKept && this.#hasInput) this.routerState.draft = this.#describeDraft(fields, file);
    this.#sound.peek()?.end();
    // Releases the preview in either case. The stored copy is deleted only if the user has left
    // without attaching it.
    void file?.end(isKept);
  }

  #describeDraft({ values }: AttachmentFields, file: RestorableState['draft']['file']): RestorableState['draft'] {
    return { file, isLink: this.urlItem.peek() !== undefined, fieldValues: values };
  }

  /**
   * Compares with false so that fields which aren't loaded yet count as no input.
   */
  get #hasInput(): boolean {
    return this.#file.peek() !== undefined || this.#fields.peek()?.isEmpty === false;
  }

  async #restore(fields: AttachmentFields): Promise<void> {
    const { draft } = this.routerState;
    if (!draft) return;
    // The draft is used once. `close` writes a new one if there is still input to keep.
    delete this.routerState.draft;
    const { file, isLink, fieldValues } = draft;
    // A `ChosenFile` comes from the running app and is opened again. A plain description comes
    // from an app that has ended, and gives undefined if the device no longer has the stored copy.
    this.#file.value = await (file instanceof ChosenFile ? file.reopen() : file && ChosenFile.restore(file));
    // Must come before the values are filled in: `show` clears the fields, and `change` ignores a
    // field that isn't visible. For a file, the URL value is skipped in this way.
    fields.show(isLink);
    for (const [name, value] of Object.entries(fieldValues)) fields.change(name, value);
    // The title and description stay, so the user only has to add the file again.
    if (!isLink && !this.#file.peek()) showError('attachment.FILE_LOST');
  }

  readonly addAttachment = (): void => {
    logGesture(Constants.ATTACHMENT_ADD_ACTION, this.routerState.objectName);
    // A browser's file chooser already offers the camera.
    if (!util.Utility.isOnDevice()) void this.#methods.file();
    else
      openActionSheet({
        title: say('attachment.ATTACHMENT_TITLE'),
        items: getMethods(),
        callback: this.callbackfun,
      });
  };

  /**
   * Gets null when the user closes the action sheet without a choice.
   */
  readonly callbackfun = (choice: { readonly id: AttachmentMethod } | null): void => {
    const { objectName } = this.routerState;
    if (!choice) {
      logGesture(Constants.ATTACHMENT_ADD_CANCEL, objectName);
      return;
    }
    logGesture(Constants.ATTACHMENT_ADD_SELECT_METHOD, objectName, { ACTION: choice.id });
    void this.#methods[choice.id]();
  };

  readonly processFile = ({ target }: Event): void => {
    const [file] = target instanceof HTMLInputElement ? (target.files ?? []) : [];
    // The list is empty when nothing was chosen, and also after a target of another kind.
    if (!file) return;
    logGesture(Constants.ATTACHMENT_UPLOAD, this.routerState.objectName);
    // Browsers leave the type empty for files that they don't know.
    void this.#show(kindOf(file.type || 'file'), { file });
  };

  /**
   * Called by the button and also by the sound panel at its limit of 600 seconds. The button then
   * reads "Stop", so that call ends the recording.
   */
  readonly toggleRecording = async (): Promise<void> => {
    const sound = this.#sound.peek();
    if (!sound) return;
    try {
      if (sound.audioButtonState.peek() === 'Stop') {
        await this.#stopRecording(sound);
      } else {
        logGesture(Constants.ATTACHMENT_START_RECORDING, this.routerState.objectName);
        await sound.start();
      }
    } catch {
      this.#failRecording('attachment.EXCEPTION');
    }
  };

  readonly itemValueChange = ({ detail }: CustomEvent<FormItemValueChangeDetail>): void => {
    const fields = this.#fields.peek();
    // Skips changes that are explicitly marked as not made by the user. A missing mark counts as a
    // user's change.
    if (!fields || detail.userActionUpdate === false) return;
    logGesture(Constants.ATTACHMENT_EDIT_ACTION, this.routerState.objectName);
    fields.change(detail.name, detail.value);
    if (detail.name === 'Url' && detail.value) fields.proposeTitle(proposeTitle(String(detail.value), undefined));
  };

  readonly back = (): void => {
    const visit = this.#visit;
    // Must come first, so that text in the field that still has the focus counts as input.
    commitFocusedField();
    // A running recording isn't part of `#hasInput` yet, because its file is set only after the
    // stop.
    const isRecording = this.#sound.peek()?.audioButtonState.peek() === 'Stop';
    if (visit && (this.#hasInput || isRecording) && !this.#isAttached) askToDiscard(visit, () => this.#cancel());
    else this.#cancel();
  };

  #cancel(): void {
    logGesture(Constants.ATTACHMENT_EDIT_CANCEL, this.routerState.objectName);
    webstore.WebStoreFactory.getLocalStore().delete(Constants.REDIRECT_TO_ATTACHMENT);
    if (!this.routerState.isParentEdit && !this.#isAttached) setMessageToBot(false);
    this.#leave();
  }

  readonly save = async (event: Event): Promise<void> => {
    event.preventDefault();
    const [row, fields, visit] = [this.#row, this.#fields.peek(), this.#visit];
    if (!row || !fields || !visit || this.showSaveProgress.peek()) return;
    // Takes over the text of the focused field before the values are checked and read.
    commitFocusedField();
    this.showSaveProgress.value = true;
    try {
      logGesture(Constants.ATTACHMENT_SAVE_ACTION, this.routerState.objectName);
      webstore.WebStoreFactory.getLocalStore().delete(Constants.REDIRECT_TO_ATTACHMENT);
      if (await this.#check(fields)) await this.#attach(row, fields, visit);
    } finally {
      // After the save, the form is still visible until the next screen is ready.
      if (!this.#isLeaving) this.showSaveProgress.value = false;
    }
  };

  /**
   * Looks at the file before the fields. A link has no file, so the size check gives undefined and
   * the fields are validated directly.
   */
  async #check(fields: AttachmentFields): Promise<boolean> {
    const file = this.#file.peek();
    if (!file && !this.urlItem.peek()) {
      showError('attachment.FILE_LOST');
      return false;
    }
    try {
      if (!(await file?.isTooLarge())) return fields.check();
      // The limit itself is allowed: 20 MB is 20,971,520 bytes, and a file is refused from one
      // byte more. The reset afterwards also clears the fields, whereas a lost file leaves them as
      // they are.
      showError('attachment.ATTACHMENT_SIZE_LIMIT_EXCEEDED', maxMegabytes);
      this._reset();
    } catch {
      // Phones delete the camera's temporary files, even while the app is in the background. The device may have been
      // too full to store a copy.
      showError('attachment.FILE_LOST');
      this.#removeFile();
    }
    return false;
  }

  async #attach(row: model.Row, fields: AttachmentFields, visit: ScreenVisit): Promise<void> {
    const { objectName, childName, isParentEdit } = this.routerState;
    const file = this.#file.peek();
    // A save continues after the user has left. An attachment for another open form doesn't: that form must get it
    // before the user returns there.
    this.#isAttached = !isParentEdit;
    // Joins the background upload of `#storeForDraft` if that has started, so the file isn't
    // uploaded twice. After a failed upload, this call tries again.
    const stored = await file?.store(visit.stateId, row, childName);
    if (isParentEdit && visit.isOver) return;
    if (file && !stored) {
      if (this.#wayBack.reopen) {
        this.#showFailure(visit, say('attachment.UPLOAD_FAILED'));
      } else {
        // The form is still in use, so the file counts as unattached again: going back asks the
        // user, and discarding deletes it.
        this.#isAttached = false;
        showError('attachment.UPLOAD_FAILED');
      }
      return;
    }
    // Separates the URL, so that a file's row doesn't get one.
    const { Url, ...description } = fields.values;
    const values = stored
      ? {
          ...description,
          FileName: file?.fileName ?? stored.name,
          FileContents: util.Utility.generateAttachmentFileLinkFromFilename(stored.name),
          UploadedFileContentType: stored.contentType,
          DatatypeCode: 'FILE',
        }
      : { ...description, Url, DatatypeCode: 'WEB_PAGE' };
    // The server sets the date when it gets the attachment. Until then, the app shows this one.
    const hasDate = row.getDefinition().typeDefinition.getAttribute(`${childName}.CreationDate`);
    // Without such an attribute this is undefined, which `Object.assign` ignores.
    const date = hasDate && { CreationDate: new Date().toISOString() };
    const write = () => {
      Object.assign(row.getChildRow(childName, row.addNewChildRow(childName)) ?? {}, values, date);
    };
    if (isParentEdit) {
      // Set before leaving, because `close` would otherwise delete the file that the row now
      // refers to. The row goes into the open parent form, without a call to `saveItem`.
      this.#isAttached = true;
      write();
      this.#leave();
      return;
    }
    const isSaved = await saveItem(row, {
      stateId: visit.stateId,
      objectName,
      childName,
      write,
      onSaving: (save) => {
        this.#save = save;
      },
    });
    if (!isSaved) {
      this.#showFailure(visit, this.#explainFailure(visit));
      return;
    }
    setMessageToBot(true, row, visit.stateId);
    // The save may finish after the user has left, and navigating back would then close a
    // different screen.
    if (!visit.isOver) this.#leave();
  }

  /** Lets the user return to the attachment if they have left in the meantime. */
  #showFailure({ stateId }: ScreenVisit, message: string): void {
    const { reopen, row } = this.#wayBack;
    // With a way back, the flag stays true so that closing doesn't delete the file, and
    // `onDismiss` deletes it once the user gives up. Without one, the attachment is unsaved input
    // again.
    this.#isAttached = reopen !== undefined;
    const forget = () => void this.#file.peek()?.deleteStored();
    showRefusal({ id: `${stateId}-commit`, message, reopen, row, onDismiss: forget });
  }

  #explainFailure({ stateId }: ScreenVisit): string {
    return getItemFailureText(state.store.getState().row[`${stateId}-commit`]?.errorCode, say('labels.attachment'));
  }

  async #capture(kind: AttachmentKind, getPath: () => Promise<string>): Promise<void> {
    const { objectName } = this.routerState;
    try {
      const path = await getPath();
      // Reached only when the device has returned a path, so a cancelled or failed capture that
      // rejects is logged as a failure instead.
      logGesture(Constants.ATTACHMENT_UPLOAD, objectName);
      await this.#show(kind, { path });
    } catch (error) {
      logGesture(Constants.ATTACHMENT_UPLOAD_FAIL, objectName);
      // Remembers the record, since phones may end the app when the user changes its permissions.
      if (error === VKErrors.CAMERA_NO_PERMISSION) {
        const target = `${objectName}=${this.#row?.getPrimaryKeyValue()}`;
        webstore.WebStoreFactory.getLocalStore().set(Constants.REDIRECT_TO_ATTACHMENT, target);
      }
      handleAttachmentException(error);
    }
  }

  async #prepareRecording(): Promise<void> {
    try {
      const sound = await SoundPanel.open(() => void this.toggleRecording());
      // The user may have left while the phone asked for permission. `end` then deletes the empty
      // sound file that `open` created.
      if (this.#visit?.isOver) sound?.end();
      else if (sound) this.#sound.value = sound;
      else showError('attachment.ACCEPT_PERMISSIONS_AUDIO');
    } catch {
      this.#failRecording('attachment.EXCEPTION');
    }
  }

  async #stopRecording(sound: SoundPanel): Promise<void> {
    logGesture(Constants.ATTACHMENT_STOP_RECORDING, this.routerState.objectName);
    await sound.stop();
    // `close` has already ended the panel and deleted its file.
    if (this.#visit?.isOver) return;
    await this.#show('audio', { path: sound.path });
    // Doesn't call `end`, which would delete the sound file that is now the chosen file.
    this.#sound.value = undefined;
  }

  #failRecording(reason: KeyOf<typeof say>): void {
    logGesture(Constants.ATTACHMENT_UPLOAD_FAIL, this.routerState.objectName);
    this._reset();
    showError(reason);
  }

  async #show(kind: AttachmentKind, source: FileSource): Promise<void> {
    const file = await ChosenFile.open(kind, source);
    // Nobody else knows this new file yet, so its preview must be released here.
    if (this.#visit?.isOver) {
      await file.end(false);
      return;
    }
    this.#file.value = file;
    const fields = this.#fields.peek();
    // The user may have described a file that was lost, and add it again.
    if (this.items.peek().length === 0) fields?.show(false);
    // A path gives its last part and the time, while a file from the page gives its name up to the
    // first dot. A title that the user has entered stays.
    fields?.proposeTitle(proposeTitle('path' in source ? source.path : '', file.fileName));
    void this.#storeForDraft(file);
  }

  /** Stores the file before the user saves it, because phones may end the app before that. */
  async #storeForDraft(file: ChosenFile): Promise<void> {
    const [row, visit] = [this.#row, this.#visit];
    // A file that is too large or can't be read is skipped silently here. `save` checks it again
    // and tells the user.
    if (!row || !visit || (await file.isTooLarge().catch(() => true))) return;
    // The user may have replaced or removed the file during the size check.
    if (visit.isOver || this.#file.peek() !== file) return;
    await file.store(visit.stateId, row, this.routerState.childName);
    // The draft can name the stored copy from now on, so the input is marked as not stored yet.
    if (!visit.isOver && !this.#isAttached) setInputStored(visit.stateId, false);
  }

  _reset(): void {
    this.#sound.peek()?.end();
    this.#sound.value = undefined;
    this.#removeFile();
    this.#fields.peek()?.clear();
  }

  /**
   * Leaves the fields alone, so a description survives the loss of its file.
   */
  #removeFile(): void {
    void this.#file.peek()?.end(false);
    this.#file.value = undefined;
    // Browsers report no change when the same file is chosen again, unless the input has been
    // emptied.
    if (this.#picker) this.#picker.value = '';
  }

  #leave(): void {
    // Must be set before the navigation, since `close` reads it.
    this.#isLeaving = true;
    handleNavigation(Constants.NAVIGATION_ACTION_BACK, this.routerState.objectName);
  }
}
