import { actions, log, type model, services, state } from 'vkcore';
import { type ShownFile, showDeviceFile } from '../../device/shownFile.ts';
import { getFileNameFromFileUrl, isImage } from '../../navigation/shareUtils.ts';
import { getFileIcon } from '../../records/attachmentKind.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import type { SharedFileEntry } from '../../shell/navigationParameters.ts';
import { appendText, readNote, toEditable } from '../note/noteMarkup.ts';

/** A file or a note that the user is sharing, and how the page shows it. */
export interface SharedItem {
  readonly entry: SharedFileEntry;
  readonly name: string;
  readonly kind: 'image' | 'file';
  readonly url: string;
  readonly icon: string;
  /** Text of a note. Empty for files. */
  readonly text: string;
}

const getProvider = () => services.AttachmentsProvider.getInstance();

/** Notes are stored as markup, but most apps share them as plain text. */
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

/** Files and notes that another app has shared. The phone keeps copies until they belong to a record. */
export class SharedItems {
  readonly #previews: ShownFile[] = [];
  /** True as soon as a record uses the copies from `open`. Every further record needs new copies. */
  #areCopiesUsed = false;

  private constructor(private readonly entries: readonly SharedFileEntry[]) {}

  /** Throws if one of the files can't be read. Otherwise, the user would believe that all are attached. */
  static async open(shared: readonly SharedFileEntry[]): Promise<SharedItems> {
    const entries = shared.map((entry) => ({
      ...entry,
      name: entry.name || decodeURIComponent(getFileNameFromFileUrl(entry.path)),
    }));
    if (entries.length === 0 || (await (await getProvider()).copyAttachmentsForSharing(entries))) {
      throw new Error("The shared items couldn't be copied");
    }
    return new SharedItems(entries);
  }

  async describe(): Promise<readonly SharedItem[]> {
    return Promise.all(this.entries.map((entry) => this.#describe(entry)));
  }

  /**
   * Returns true if the items were attached, or will be when the phone is online. The phone deletes copies after
   * sending them, so each record gets its own.
   */
  async attachTo(row: model.Row, items: readonly SharedItem[]): Promise<boolean> {
    const entries = items.map(({ entry }) => ({ ...entry }));
    if (this.#areCopiesUsed && (await (await getProvider()).copyAttachmentsForSharing(entries))) return false;
    await state.store.dispatch(actions.commitAttachments(entries, [row]));
    const isAttached = state.store.getState().row.attachments?.success === true;
    if (isAttached) this.#areCopiesUsed = true;
    return isAttached;
  }

  /** Releases the previews, and deletes the copies if no record uses them. */
  async end(): Promise<void> {
    for (const file of this.#previews) file.release();
    if (this.#areCopiesUsed) return;
    try {
      await (await getProvider()).clearTempFiles(this.entries.flatMap(({ tempFileName }) => tempFileName ?? []));
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to delete shared items that were not attached: ', error);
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
    const preview = await showDeviceFile(entry.tmpFilePath ?? path);
    this.#previews.push(preview);
    return { ...item, kind: 'image', url: preview.url };
  }
}
