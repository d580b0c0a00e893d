import type { FileUrls } from './files/fileUrls.ts';
import type { Files } from './files/index.ts';

export interface SharedContent {
  /** Used as the subject if the chosen app has one. */
  readonly title: string;
  readonly text: string;
  /** The device's URLs of the attached files. */
  readonly files?: readonly string[];
}

export interface SharedMail extends SharedContent {
  readonly recipients: readonly string[];
}

/** Lets the user pick an app to share content with. */
export interface ShareSheet {
  /** Returns false if the user closes it without picking an app. */
  share(content: SharedContent): Promise<boolean>;
  /** Opens a draft that the user completes. Returns false if they discard it. */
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

  /** Pages can't attach files to an email, but the user can pick the mail app from the share sheet. */
  mail({ recipients: _chosenInTheMail, ...content }: SharedMail): Promise<boolean> {
    return this.share(content);
  }

  async #read(url: string): Promise<File> {
    const place = this.fileUrls.place(url);
    if (!place) throw new Error('The file to share is outside the app’s folders');
    const content = await this.files.readBlob(place);
    return new File([content], place.path.split('/').at(-1) ?? '', { type: content.type });
  }
}
