import type { FileUrls } from './files/fileUrls.ts';
import type { Files } from './files/index.ts';

export interface SharedContent {
  /** The subject, where the chosen app has one. */
  readonly title: string;
  readonly text: string;
  /** The device's URLs of the files that go along. */
  readonly files?: readonly string[];
}

export interface SharedMail extends SharedContent {
  readonly recipients: readonly string[];
}

/** Where the user picks the app that gets something. */
export interface ShareSheet {
  /** False when the user closes it without picking one. */
  share(content: SharedContent): Promise<boolean>;
  /** Begins a mail, which the user finishes. False when they discard it. */
  mail(mail: SharedMail): Promise<boolean>;
}

export class BrowserShareSheet implements ShareSheet {
  constructor(
    private readonly files: Files,
    private readonly fileUrls: FileUrls,
  ) {}

  async share({ title, text, files = [] }: SharedContent): Promise<boolean> {
    const attached = await Promise.all(files.map((url) => this.#read(url)));
    try {
      await navigator.share({ title, text, ...(attached.length > 0 && { files: attached }) });
      return true;
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return false;
      throw error;
    }
  }

  /** No page can attach a file to a mail, but the mail app is among those to pick. */
  mail({ recipients: _chosenInTheMail, ...content }: SharedMail): Promise<boolean> {
    return this.share(content);
  }

  async #read(url: string): Promise<File> {
    const place = this.fileUrls.place(url);
    if (!place) throw new Error('The file to share lies outside the app’s folders');
    const content = await this.files.readBlob(place);
    return new File([content], place.path.split('/').at(-1) ?? '', { type: content.type });
  }
}
