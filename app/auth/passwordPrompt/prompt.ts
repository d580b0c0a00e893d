import { bindNodes } from 'kxs/kxbindingprovider';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/login.ts';
import { announce, messageLevel } from '../../shell/accessibility.ts';
import { VKErrors } from '../../vocabulary/index.ts';
import { PasswordField } from '../passwordField/passwordField.ts';
import { SignInError } from '../signInError.ts';
import view from './view.html?raw';
import './prompt.css';

const createPostponedError = () => new SignInError(VKErrors.AUTH_CANCELLED, 'The user has postponed signing in');

/** Dialog that asks for the user's password on top of the current screen. */
export class PasswordPrompt {
  /** Why the previous password was rejected. */
  readonly message = observable('');
  readonly isLoading = observable(false);
  readonly passwordField = new PasswordField();

  wasAnswered = false;

  readonly #dialog = document.createElement('dialog');
  readonly #endBindings: () => void;
  /**
   * True if the user has postponed signing in. A password that is being checked at that moment can still sign them in.
   */
  #isPostponed = false;
  #resolvePassword: ((password: string) => void) | undefined;
  #rejectPassword: ((reason: SignInError) => void) | undefined;

  constructor(
    readonly hostUrl: string,
    readonly username: string,
  ) {
    const dialog = this.#dialog;
    dialog.className = 'password-prompt';
    dialog.setAttribute('aria-labelledby', 'password-prompt-title');
    dialog.append(...HtmlUtils.stringToNodeArray(view));
    this.#endBindings = bindNodes(dialog, { $data: this });
    // Fired by the back button and the Escape key.
    dialog.addEventListener('cancel', this.cancel);
    document.body.append(dialog);
  }

  readonly translate = say;

  showError(message: string): void {
    if (this.#isPostponed) return;
    this.message.value = message;
    this.passwordField.isInvalid.value = true;
    announce(message, messageLevel.IMMEDIATE);
  }

  /** Rejects if the user postpones signing in. */
  ask(): Promise<string> {
    if (this.#isPostponed) return Promise.reject(createPostponedError());
    this.isLoading.value = false;
    if (!this.#dialog.open) this.#dialog.showModal();
    return new Promise((resolve, reject) => {
      this.#resolvePassword = resolve;
      this.#rejectPassword = reject;
    });
  }

  readonly submit = (event: Event): void => {
    event.preventDefault();
    if (this.isLoading.value || !(event.currentTarget instanceof HTMLFormElement)) return;
    const password = String(new FormData(event.currentTarget).get('password') ?? '');
    if (!password) return;
    this.isLoading.value = true;
    this.wasAnswered = true;
    this.#resolvePassword?.(password);
  };

  readonly cancel = (): void => {
    this.#isPostponed = true;
    this.#dialog.close();
    this.#rejectPassword?.(createPostponedError());
  };

  close(): void {
    this.#dialog.close();
    this.#endBindings();
    this.#dialog.remove();
  }
}
