export type IdentityHeaders = Readonly<Record<string, string>>;

/** One way to sign in, ready to be used. Failures are `IdentityError`s. */
export interface IdentityFlow {
  /** Asks the user as far as it has to. */
  login(): Promise<void>;
  /** With `forgets`, what was remembered of the user goes too. */
  logout(forgets: boolean): Promise<void>;
  isAuthenticated(): Promise<boolean>;
  /** What a request needs to be accepted, joined with `extra`. */
  getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders>;
}
