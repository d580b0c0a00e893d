import { isSignInWorthwhile, Runtime } from 'vkcore';

/** Milliseconds in which the app asks the server for what a tap needs. */
const reaction = 2000;

/** A user who does not want to sign in now is asked again only for something that they do, never for the app's own work. */
export class SignInPause {
  #pause: AbortController | undefined;
  #lastDeed = Number.NEGATIVE_INFINITY;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): SignInPause {
    return Runtime.current.get(SignInPause);
  }

  /** Whether the user has done nothing since. Requests from before may still be refused. */
  get isUntouched(): boolean {
    return this.#pause !== undefined && this.#lastDeed === Number.NEGATIVE_INFINITY;
  }

  begin(): void {
    this.end();
    this.#pause = new AbortController();
    const note = ({ timeStamp }: Event) => {
      this.#lastDeed = timeStamp;
    };
    const options = { capture: true, signal: AbortSignal.any([this.#pause.signal, this.runtime.ended]) };
    document.addEventListener('click', note, options);
    document.addEventListener('keydown', (event) => event.key === 'Enter' && note(event), options);
    this.runtime.fill(isSignInWorthwhile, () => performance.now() - this.#lastDeed < reaction);
  }

  end(): void {
    this.#pause?.abort();
    this.#pause = undefined;
    this.#lastDeed = Number.NEGATIVE_INFINITY;
    this.runtime.fill(isSignInWorthwhile, isSignInWorthwhile.fallback);
  }
}
