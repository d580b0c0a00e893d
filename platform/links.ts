/** The other apps of the phone: its browser, maps, dialler, mail. */
export interface Links {
  /** Hands an address to the app that the system keeps for its scheme. Rejects when nothing was opened. */
  openExternal(url: string): Promise<void>;
}

export class BrowserLinks implements Links {
  async openExternal(url: string): Promise<void> {
    if (!/^https?:/i.test(url)) {
      // The page stays when another app takes the address. Whether one did, a browser does not tell.
      Object.assign(document.createElement('a'), { href: url }).click();
      return;
    }
    // With "noopener" there would be no telling whether the window was blocked.
    const opened = window.open(url, '_blank');
    if (!opened) throw new Error('The browser opened no window');
    opened.opener = null;
  }
}
