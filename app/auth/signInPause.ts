import { observable } from 'kxs/kxobservable';
import { canAskForSignIn, Runtime } from 'vkcore';

/** Milliseconds after a tap during which a request counts as caused by it. */
const tapReactionTime = 2000;

/**
 * After users have postponed signing in, asks them again only for their own actions, never for the app's background
 * requests.
 */
export class SignInPause {
  /** Whether the user has postponed signing in. Until they sign in, the server accepts no changes. */
  readonly isActive = observable(false);
  #pause: AbortController | undefined;
  #lastAction = Number.NEGATIVE_INFINITY;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): SignInPause {
    return Runtime.current.get(SignInPause);
  }

  /**
   * True if the user has done nothing since they postponed signing in. Requests that the server refuses in that time
   * were sent earlier, and must not open the dialog again.
   */
  get isIdleSincePause(): boolean {
    return this.#pause !== undefined && this.#lastAction === Number.NEGATIVE_INFINITY;
  }

  begin(): void {
    this.end();
    this.#pause = new AbortController();
    this.isActive.value = true;
    const recordAction = ({ timeStamp }: Event) => {
      this.#lastAction = timeStamp;
    };
    const options = { capture: true, signal: AbortSignal.any([this.#pause.signal, this.runtime.ended]) };
    document.addEventListener('click', recordAction, options);
    document.addEventListener('keydown', (event) => event.key === 'Enter' && recordAction(event), options);
    this.runtime.provide(canAskForSignIn, () => performance.now() - this.#lastAction < tapReactionTime);
  }

  end(): void {
    this.#pause?.abort();
    this.#pause = undefined;
    this.isActive.value = false;
    this.#lastAction = Number.NEGATIVE_INFINITY;
    this.runtime.provide(canAskForSignIn, canAskForSignIn.fallback);
  }
}
