import { IdentityError } from './index.ts';
import type { ReachedPage, SignInPages } from './pages.ts';

/** Milliseconds between checks of the window, since browsers don't report what happens in it. */
const checkInterval = 250;

/** Reads the window's page. Undefined while it loads. Throws if the page belongs to another origin. */
function read({ document }: Window): ReachedPage | undefined {
  if (document.readyState !== 'complete') return undefined;
  return { address: new URL(document.URL), text: document.body.innerText };
}

function tryToRead(window: Window): ReachedPage | undefined {
  try {
    return read(window);
  } catch {
    // The page belongs to another origin.
    return undefined;
  }
}

/**
 * Opens pages in a window next to the app's. The app can read a page there only if it belongs to the app's own origin.
 */
export class BrowserSignInPages implements SignInPages {
  /** `ownHost` is a host whose pages this origin also serves. */
  constructor(private readonly ownHost?: string) {}

  getRedirectUrl(appUrl: string): string {
    return new URL(`/signed-in.html${/\?.*/.exec(appUrl)?.[0] ?? ''}`, document.baseURI).href;
  }

  visit(url: string, isDestination: (address: URL) => boolean): Promise<ReachedPage> {
    const { host, pathname, search } = new URL(url);
    const address = host === this.ownHost ? new URL(pathname + search, document.baseURI).href : url;
    const opened = window.open(address, '_blank', 'popup,width=420,height=640');
    return new Promise((resolve, reject) => {
      if (!opened) throw new IdentityError('cancelled', 'The browser did not open a window for signing in');
      const timer = setInterval(() => {
        const page = tryToRead(opened);
        const hasArrived = page !== undefined && isDestination(page.address);
        if (!hasArrived && !opened.closed) return;
        clearInterval(timer);
        opened.close();
        if (hasArrived) resolve(page);
        else reject(new IdentityError('cancelled', 'The window for signing in was closed'));
      }, checkInterval);
    });
  }
}
