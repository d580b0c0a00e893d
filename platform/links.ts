/** Opens other apps of the phone: its browser, maps, dialer or mail. */
export interface Links {
  /** Opens a URL in the app that the system uses for its scheme. Rejects if nothing was opened. */
  openExternal(url: string): Promise<void>;
}

export class BrowserLinks implements Links {
  async openExternal(url: string): Promise<void> {
    if (!/^https?:/i.test(url)) {
      // The page stays open if another app handles the URL. Browsers don't report whether one did.
      Object.assign(document.createElement('a'), { href: url }).click();
      return;
    }
    // With "noopener", a blocked window couldn't be detected.
    const opened = window.open(url, '_blank');
    if (!opened) throw new Error('The browser did not open a window');
    opened.opener = null;
  }
}
