import { actions, log, type model, services, state } from 'vkcore';
import { type ShownFile, showDeviceFile } from '../../device/shownFile.ts';
import type { SharedFileEntry } from '../../navigation/navigationParameters.ts';
import { getFileNameFromFileUrl, isImage } from '../../navigation/shareUtils.ts';
import { getFileIcon } from '../../records/attachmentKind.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { appendText, readNote, toEditable } from '../note/noteMarkup.ts';

/** A file or a note that the user shares, with what the page shows of it. */
export interface SharedItem {
  readonly entry: SharedFileEntry;
  readonly name: string;
  readonly kind: 'image' | 'file';
  readonly url: string;
  readonly icon: string;
  /** The beginning of a note. */
  readonly text: string;
}

const getProvider = () => services.AttachmentsProvider.getInstance();

/** Notes are kept as markup. Most apps share them as plain text. */
function toMarkup(text: string): string {
  if (/<\/?[a-z][^>]*>/i.test(text)) return text;
  const lines = document.createElement('div');
  appendText(lines, text);
  return readNote(lines);
}

const textOf = (markup: string): string =>
  toEditable(markup)
    .map(({ textContent }) => textContent)
    .join(' ');

/** What another app has shared. The phone keeps a copy until a record has it. */
export class SharedItems {
  readonly #shown: ShownFile[] = [];
  /** One that has got the first copies. */
  #hasRecord = false;

  private constructor(private readonly entries: readonly SharedFileEntry[]) {}

  /** Fails when one of the files can not be read: nobody is to believe that all are attached. */
  static async open(shared: readonly SharedFileEntry[]): Promise<SharedItems> {
    const entries = shared.map((entry) => ({
      ...entry,
      name: entry.name || decodeURIComponent(getFileNameFromFileUrl(entry.path)),
    }));
    if (entries.length === 0 || (await (await getProvider()).copyAttachmentsForSharing(entries))) {
      throw new Error('What was shared could not be taken in');
    }
    return new SharedItems(entries);
  }

  async describe(): Promise<readonly SharedItem[]> {
    return Promise.all(this.entries.map((entry) => this.#describe(entry)));
  }

  /**
   * True when the record has all of the items, or will have them. The phone removes what is sent, so each record gets copies
   * of its own.
   */
  async attachTo(row: model.Row, items: readonly SharedItem[]): Promise<boolean> {
    const entries = items.map(({ entry }) => ({ ...entry }));
    if (this.#hasRecord && (await (await getProvider()).copyAttachmentsForSharing(entries))) return false;
    await state.store.dispatch(actions.commitAttachments(entries, [row]));
    const isAttached = state.store.getState().row.attachments?.success === true;
    if (isAttached) this.#hasRecord = true;
    return isAttached;
  }

  /** Frees what the page shows, and removes the copies that no record has got. */
  async end(): Promise<void> {
    for (const file of this.#shown) file.release();
    if (this.#hasRecord) return;
    try {
      await (await getProvider()).clearTempFiles(this.entries.flatMap(({ tempFileName }) => tempFileName ?? []));
    } catch (error) {
      log.VKCoreLogger.getLogger().error('What was shared and not attached stays on the device: ', error);
    }
  }

  async #describe(entry: SharedFileEntry): Promise<SharedItem> {
    const { tempFileName = '', path, name = '', from } = entry;
    const item = { entry, name, url: '', icon: getFileIcon(name), text: '', kind: 'file' } as const;
    if (from === 'notes') {
      const markup = toMarkup(await (await getProvider()).getTextFromTempFileName(tempFileName));
      const text = FormattingService.getInstance().encodeBase64(markup);
      return { ...item, entry: { ...entry, text }, icon: 'notes', text: textOf(markup) };
    }
    if (!isImage(tempFileName)) return item;
    const shown = await showDeviceFile(entry.tmpFilePath ?? path);
    this.#shown.push(shown);
    return { ...item, kind: 'image', url: shown.url };
  }
}
