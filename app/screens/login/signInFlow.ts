/** How the user gets into the app, or what keeps them from it. */
export type SignInFlow = 'hostPage' | 'link' | 'online' | 'biometric' | 'offline' | 'offlineWithoutSignIn';

export interface Circumstances {
  /** The last sign-in failed in a way that the host may be to blame for. */
  readonly needsHost: boolean;
  /** Something that the app was opened with, unless it leads to the server that the user is signed in to anyway. */
  readonly link: string | undefined;
  readonly isOnline: boolean;
  readonly isLocalAuthSetUp: boolean;
  readonly hasSignedIn: boolean;
  readonly hasSignedOut: boolean;
}

/** The server that a link leads to. Undefined for links to records, and for what is no link. */
export function hostOf(link: string | undefined): string | undefined {
  if (!link || !URL.canParse(link)) return undefined;
  return new URL(link).searchParams.get('host')?.trim() || undefined;
}

export function chooseSignInFlow(facts: Circumstances): SignInFlow {
  if (facts.needsHost) return 'hostPage';
  if (hostOf(facts.link)) return 'link';
  if (facts.isOnline) return facts.isLocalAuthSetUp ? 'biometric' : 'online';
  // Who has signed out wants nobody to get in without them.
  return facts.hasSignedIn && !facts.hasSignedOut ? 'offline' : 'offlineWithoutSignIn';
}
