/** How the user signs in, or why they can't. */
export type SignInFlow = 'hostPage' | 'link' | 'online' | 'biometric' | 'offline' | 'offlineWithoutSignIn';

export interface Circumstances {
  /** True if the user has to check the host, because the last sign-in failed or the app's data was reset. */
  readonly needsHost: boolean;
  /** The link that the app was opened with, unless it leads to the server that the user is already signed in to. */
  readonly link: string | undefined;
  readonly isOnline: boolean;
  readonly isLocalAuthSetUp: boolean;
  readonly hasSignedIn: boolean;
  readonly hasSignedOut: boolean;
}

/** Returns the server in a link. Undefined for links to records, and for texts that aren't links. */
export function hostOf(link: string | undefined): string | undefined {
  if (!link || !URL.canParse(link)) return undefined;
  return new URL(link).searchParams.get('host')?.trim() || undefined;
}

export function chooseSignInFlow(circumstances: Circumstances): SignInFlow {
  if (circumstances.needsHost) return 'hostPage';
  if (hostOf(circumstances.link)) return 'link';
  if (circumstances.isOnline) return circumstances.isLocalAuthSetUp ? 'biometric' : 'online';
  // After signing out, users expect that nobody can open the app without signing in.
  return circumstances.hasSignedIn && !circumstances.hasSignedOut ? 'offline' : 'offlineWithoutSignIn';
}
