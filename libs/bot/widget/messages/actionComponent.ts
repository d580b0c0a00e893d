import type { Action, ActionType } from '../../core/messages.ts';
import type { LinkHandler } from '../../sdk/settings.ts';
import { linkAddress } from '../dom/addresses.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { cleanMarkup } from '../dom/markup.ts';

/** Part of a message that the user can press until it's outdated. */
export interface MessageAction {
  /** Whether pressing it sends a message, which requires a connection. */
  readonly isPostback: boolean;
  disable(): void;
  enable(): void;
  focus(): void;
}

export interface ActionPress {
  readonly type: ActionType;
  readonly label: string;
  /** The value to send or the text to share. */
  readonly payload: unknown;
}

export interface ActionOptions {
  /** Text that a "share" action shares. */
  readonly shareText: string;
  /** Opens the links of "webview" actions. */
  readonly webviewLinkHandler?: LinkHandler | undefined;
  readonly onClick: (press: ActionPress) => void;
}

const supportedTypes: ReadonlySet<unknown> = new Set<ActionType>([
  'call',
  'location',
  'postback',
  'share',
  'url',
  'webview',
]);

/** Whether the client supports the action. Newer servers may send others. */
export const isKnownAction = (action: Action): boolean => supportedTypes.has(action?.type);

/** A button of a message. It handles calls and links itself, and reports all other actions. */
export class ActionComponent implements MessageAction {
  readonly isPostback: boolean;
  readonly #util: DOMUtil;
  readonly #action: Action;
  readonly #options: ActionOptions;
  #button: HTMLButtonElement | undefined;
  #isDisabled = false;

  constructor(util: DOMUtil, action: Action, options: ActionOptions) {
    this.#util = util;
    this.#action = action;
    this.#options = options;
    this.isPostback = action.type === 'postback' || action.type === 'location';
  }

  render(): HTMLButtonElement {
    const { type, label, imageUrl } = this.#action;
    const button = this.#util.createButton(['action-postback']);
    const isLink = type === 'url' || type === 'webview';
    if (type !== 'postback') this.#util.addCSSClass(button, `action-${isLink ? 'url' : type}`);
    const image = this.#util.contentAddress(imageUrl);
    if (image) button.append(this.#util.createImage(image, ['action-image']));
    if (label) button.append(this.#createLabel(label));
    button.title = button.textContent;
    button.addEventListener('click', () => this.#press());
    this.#button = button;
    this.#update();
    return button;
  }

  disable(): void {
    this.#isDisabled = true;
    this.#update();
  }

  enable(): void {
    this.#isDisabled = false;
    this.#update();
  }

  focus(): void {
    this.#button?.focus();
  }

  /** Removes links from the label, because clicking one would also press the button. */
  #createLabel(label: string): HTMLElement {
    const element = this.#util.createDiv([], '');
    element.append(cleanMarkup(label, this.#util.settings.contentHosts));
    for (const link of element.querySelectorAll('a')) link.replaceWith(...link.childNodes);
    return element;
  }

  #update(): void {
    if (!this.#button) return;
    this.#button.disabled = this.#isDisabled;
    this.#button.classList.toggle(this.#util.cssClass('disabled'), this.#isDisabled);
  }

  #press(): void {
    const link = this.#createLink();
    if (link) link.click();
    else this.#options.onClick({ type: this.#action.type, label: this.#action.label, payload: this.#payload });
  }

  #createLink(): HTMLAnchorElement | undefined {
    const { type, phoneNumber, url } = this.#action;
    if (type === 'url') return this.#util.createAnchor(url);
    if (type === 'webview') return this.#util.createAnchor(url, '', [], this.#options.webviewLinkHandler);
    const address = type === 'call' ? linkAddress(`tel:${phoneNumber ?? ''}`) : undefined;
    // The phone handles the call, so the link needs no new page.
    return address ? Object.assign(document.createElement('a'), { href: address }) : undefined;
  }

  get #payload(): unknown {
    return this.#action.type === 'share' ? this.#options.shareText : this.#action.postback;
  }
}
