/*
 * Drives the screen for one attachment, from the record in the navigation state to a file or link
 * that the user can open. Opening the screen finds the attachment among the record's child items
 * and fills in the details. A link is ready at that point, while a file is first downloaded
 * through the store and then held until the screen closes. The page reads the outcome from
 * observables, and a finished load changes them in one batch. A file that arrives after the visit
 * has ended is released instead of shown.
 */
import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, log, type model, Runtime, state, util } from 'vkcore';
import { showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/attachment.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { findChildItems } from '../../navigation/recordFacts.ts';
import { type AttachmentKind, describeFile, getFileIcon, getFileTitle, kindOf } from '../../records/attachmentKind.ts';
import { makeOwnField } from '../../records/form/ownField.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { readCurrentRecord } from '../../records/wholeRecord.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';
import { URL_REGEX } from '../../vocabulary/patterns.ts';
import { type DownloadedFile, openDownloaded, openInOtherApp, saveCopy } from './downloadedFile.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/file-preview/index.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../attachmentEdit/styles.css';

/**
 * Only null and undefined become an empty string; other falsy values keep their text, so 0 becomes
 * "0".
 */
const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value));

/** Adds the scheme, which most users leave out. Returns an empty string if a browser must not open the address. */
function toWebAddress(url: string): string {
  if (/^https?:\/\//i.test(url)) return url;
  // The pattern is tested on a lowercase copy, but the result keeps the original capitals, which
  // can matter in a path.
  return URL_REGEX.test(url.toLowerCase()) ? `https://${url}` : '';
}

function makeField(name: string, label: string, value: string): FormField {
  const field = { ...makeOwnField({ name, label, displayType: 'text' }), showLabel: false };
  field.value.value = value;
  return field;
}

/** Shows one attachment of a record: its file, which is downloaded first, or its link, and its details. */
export default class AttachmentPreviewViewModel extends RecordScreen<'attachmentPreview'> {
  readonly translate = say;
  readonly canOpen = Runtime.current.platform.fileOpener !== undefined;

  readonly attachmentType = observable<AttachmentKind>('file');
  readonly fileName = observable('');
  readonly fieldSets = observable<readonly FormField[]>([]);
  readonly webAddress = observable('');
  /**
   * Starts as true because a file has to be downloaded first. A link, a missing attachment and a
   * finished download each set it to false.
   */
  readonly loadingAttachment = observable(true);
  readonly showAttachmentDownloadFail = observable(false);
  readonly isOffline = observable(false);

  readonly #title = observable('');
  readonly #file = observable<DownloadedFile | undefined>(undefined);
  readonly files = computed(() => (this.#file.value ? [this.#file.value] : []));
  readonly fileIcon = computed(() => getFileIcon(this.#fullFileName.value));
  readonly fileSubtext = computed(() => {
    const file = this.#file.value;
    return file ? describeFile(this.#fullFileName.value, file.contentType, file.size) : '';
  });
  /**
   * With the title "Quote", the header shows "Quote" above the general attachment label. Without a
   * title, the label itself becomes the title, and the subtitle is left out so that it doesn't
   * appear twice.
   */
  readonly slimHeaderProps = computed(() => ({
    primaryAction: { icon: 'chevron_left' },
    title: this.#title.value || say('labels.attachment'),
    ...(this.#title.value && { subtitle: { value: say('labels.attachment'), icon: 'attach_file' } }),
    objectName: `${this.routerState.objectName}-attachmentPreview`,
  }));

  readonly #fullFileName = observable('');
  #visit: ScreenVisit | undefined;
  #row: model.Row | undefined;
  #contentType = '';

  protected override async open(visit: ScreenVisit): Promise<void> {
    this.#visit = visit;
    callPageElement('askCorvane', 'hide');
    const { objectName, childName: name, itemKey } = this.routerState;
    const row = await readCurrentRecord(visit, objectName);
    if (visit.isOver) return;
    const { items, index } = findChildItems(row, { name, ...(itemKey && { itemKey }) });
    // An index without an item, such as -1, gives undefined here and leads to the error state
    // below.
    const selectedAttachment = items[index];
    if (!row || !selectedAttachment) {
      this.loadingAttachment.value = false;
      this.renderState.value = 'error';
      return;
    }
    // Must be set before the first load, which does nothing without a row.
    this.#row = row;
    this.configureAttachmentDetails(selectedAttachment);
    // The details were filled in just above, so the kind is already known. A link has nothing to
    // download.
    if (this.attachmentType.peek() === 'url') return;
    visit.onEnd(
      followNetwork(() => {
        // Retries only after a failed download. A load clears the failure flag before it first
        // waits, so further network changes during that load don't start another one.
        if (this.showAttachmentDownloadFail.peek() && util.Utility.isOnline()) void this.#load(visit);
      }),
    );
    await this.#load(visit);
  }

  /**
   * Releases the file on display. One that is still being downloaded isn't in the observable yet,
   * so the load releases it when it arrives.
   */
  protected override close(): void {
    this.#file.peek()?.release();
  }

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK, this.routerState.objectName);

  readonly tryAgain = (): void => {
    if (this.#visit) void this.#load(this.#visit);
  };

  readonly openFile = async (): Promise<void> => {
    const [file, { fileOpener }] = [this.#file.peek(), Runtime.current.platform];
    logGesture(Constants.ATTACHMENT_OPEN_FILE, this.routerState.objectName);
    const title = say('attachment.ERROR_DIALOGUE');
    try {
      // Only a file on a device has a path, so in a browser this ends with an alert that has just
      // a title. An answer of false from the opener means that no app supports the type, which
      // gets its own message.
      if (!file?.path || !fileOpener) showAlert({ title });
      else if (!(await openInOtherApp(fileOpener, file, this.#fullFileName.peek())))
        showAlert({ title, message: say('attachment.APP_NOT_FOUND_ERROR_MESSAGE') });
    } catch (error) {
      // Reached when the copy for the other app can't be made or the opener fails; the user sees
      // the text of that error.
      showAlert({ title, message: error instanceof Error ? error.message : String(error) });
    }
  };

  /**
   * Does nothing until a file is loaded. On a device, the success alert waits until the copy is
   * complete; a failed copy is logged and leads to a general message.
   */
  readonly saveFile = async (): Promise<void> => {
    const file = this.#file.peek();
    if (!file) return;
    try {
      await saveCopy(file, this.#fullFileName.peek());
      // Browsers notify the user themselves.
      if (!file.path) return;
      const [title, message] = ['attachment.SAVE_SUCCESS', 'attachment.SAVE_SUCCESS_MESSAGE'] as const;
      showAlert({ title: say(title), message: say(message) });
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to save an attachment: ', error);
      showAlert({ title: say('labels.ERROR'), message: say('attachment.SAVE_FAILURE') });
    }
  };

  readonly openUrl = async (): Promise<void> => {
    logGesture(Constants.ATTACHMENT_OPEN_URL, this.routerState.objectName);
    try {
      await Runtime.current.platform.links.openExternal(this.webAddress.peek());
    } catch {
      showAlert({ title: say('labels.ERROR'), message: say('attachment.LINK_NOT_OPENED') });
    }
  };

  configureAttachmentDetails(item: Values): void {
    const { CreatedByUserName, CreationDate, Title, Description, Url, FileName, UploadedFileContentType } = item;
    // Set before the batch because the kind and the web address are both derived from it. The
    // download later uses it as the type of the opened file.
    this.#contentType = textOf(UploadedFileContentType);
    batch(() => {
      this.#title.value = textOf(Title);
      this.#fullFileName.value = textOf(FileName);
      this.fileName.value = getFileTitle(textOf(FileName));
      this.attachmentType.value = kindOf(this.#contentType);
      // Only an attachment without a content type gets a web address. The link field below still
      // shows the address as it was entered, even if it can't be opened.
      this.webAddress.value = this.#contentType ? '' : toWebAddress(textOf(Url));
      this.fieldSets.value = [
        makeField('Url', say('attachment.LINK'), textOf(Url)),
        makeField('CreatedByUserName', say('attachment.OWNER'), textOf(CreatedByUserName)),
        makeField(
          'CreationDate',
          say('attachment.CREATED'),
          CreationDate ? FormattingService.getInstance().formatDate(CreationDate) : '',
        ),
        makeField('Title', say('attachment.TITLE'), textOf(Title)),
        makeField('Description', say('attachment.DESCRIPTION'), textOf(Description)),
      ];
      if (this.attachmentType.value === 'url') this.loadingAttachment.value = false;
    });
  }

  /**
   * Used for the first download, for retries by the user and for retries after a network change.
   * The flags are reset before the wait, so a retry replaces the failure message with the loading
   * state.
   */
  async #load(visit: ScreenVisit): Promise<void> {
    const { objectName, itemKey } = this.routerState;
    const [row, key] = [this.#row, textOf(itemKey?.value)];
    if (!row) return;
    this.loadingAttachment.value = true;
    this.showAttachmentDownloadFail.value = false;
    const file = await this.#fetch(visit.stateId, key, { objectName, row: row.currentValues });
    // The screen has closed and no longer looks at this result, so the file would stay unreleased
    // if it weren't released here.
    if (visit.isOver) {
      file?.release();
      return;
    }
    batch(() => {
      this.#file.value = file;
      // Read after the attempt, so it tells whether the device is offline now, not when the
      // download began.
      this.isOffline.value = util.Utility.isOffline();
      this.showAttachmentDownloadFail.value = !file;
      this.loadingAttachment.value = false;
    });
  }

  /**
   * Turns each kind of failure into undefined: a rejected request, an entry with an error, or an
   * entry without a file. The caller therefore needs no error handling of its own.
   */
  async #fetch(
    stateId: string,
    key: string,
    request: Parameters<typeof actions.fetchAttachment>[2],
  ): Promise<DownloadedFile | undefined> {
    try {
      await state.store.dispatch(actions.fetchAttachment(stateId, key, request));
      // The action leaves its result in the store, under the same state id and key that were
      // passed to it, so the entry is read only after the dispatch has finished.
      const entry = state.store.getState().detail[stateId]?.attachments?.[key];
      return !entry || entry.error ? undefined : await openDownloaded(entry, this.#contentType);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to load an attachment: ', error);
      return undefined;
    }
  }
}
