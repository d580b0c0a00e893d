export interface SharedText {
  readonly title: string;
  readonly text: string;
}

/** Where the user picks the app that gets something. */
export interface ShareSheet {
  /** False when the user closes it without picking one. */
  share(content: SharedText): Promise<boolean>;
}

export class BrowserShareSheet implements ShareSheet {
  async share(content: SharedText): Promise<boolean> {
    try {
      await navigator.share(content);
      return true;
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return false;
      throw error;
    }
  }
}
