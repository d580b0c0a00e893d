import type { LinkHandler, WebViewConfig } from '../../sdk/settings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { fillWithLink } from '../dom/fillLink.ts';
import { returnFocus } from '../dom/returnFocus.ts';
import { createSpinner } from '../notices/notices.ts';
import { frameRules } from './webViewConfig.ts';

/** In milliseconds. `closing` is the duration of the closing animation in the style sheet. */
const durations = { helpDelay: 1000, closing: 400 };

/** The page that is currently open. */
interface OpenPage {
  /** The element that had the focus before the page was opened. */
  readonly opener: Element | null;
  readonly stopTimer: () => void;
}

/** Shows web pages inside the chat window, in front of the conversation. */
export class WebViewComponent {
  /** Opens links in this component. Links to pages that a frame isn't allowed to load open in a new window. */
  readonly linkHandler: LinkHandler = { onclick: (event) => this.#openLink(event) };
  readonly #util: DOMUtil;
  #config: WebViewConfig;
  #container: HTMLElement | undefined;
  #title: HTMLElement | undefined;
  #closeButton: HTMLButtonElement | undefined;
  #openPage: OpenPage | undefined;
  #cancelClosing = () => {};

  constructor(util: DOMUtil, config: WebViewConfig = {}) {
    this.#util = util;
    this.#config = config;
  }

  /** Takes effect with the next `render`. */
  setProps(config: WebViewConfig): void {
    this.#config = { ...this.#config, ...config };
  }

  render(): HTMLElement {
    const { title = '', size } = this.#config;
    this.#openPage?.stopTimer();
    this.#openPage = undefined;
    this.#title = this.#util.createDiv(['title', 'webview-title', 'ellipsis'], title);
    this.#closeButton = this.#createCloseButton();
    const header = this.#util.createDiv(['header', 'webview-header', 'flex']);
    header.append(this.#title, this.#closeButton);
    this.#container = this.#util.createDiv(['webview-container', 'none']);
    this.#container.style.height = size === 'full' ? '100%' : '80%';
    this.#container.append(header);
    return this.#container;
  }

  open(address: string): void {
    const container = this.#container;
    if (!container || !this.#title) return;
    const { errorInfoBar = true, title } = this.#config;
    this.#cancelClosing();
    const opener = this.#openPage?.opener ?? document.activeElement;
    this.#openPage?.stopTimer();
    this.#removePage();
    this.#util.removeCSSClass(container, 'webview-container-close', 'none');
    this.#util.addCSSClass(container, 'webview-container-open');
    if (!title) this.#title.textContent = address;
    const spinner = createSpinner(this.#util);
    const frame = this.#createFrame(address);
    frame.addEventListener('load', () => spinner.remove());
    container.append(spinner, frame);
    const stopTimer = errorInfoBar
      ? this.#util.after(durations.helpDelay, () => container.append(this.#createHelp(address)))
      : () => {};
    this.#openPage = { opener, stopTimer };
    this.#closeButton?.focus();
  }

  close(): void {
    const container = this.#container;
    if (!container || !this.#openPage) return;
    const { opener, stopTimer } = this.#openPage;
    this.#openPage = undefined;
    stopTimer();
    returnFocus(container, opener);
    this.#util.removeCSSClass(container, 'webview-container-open');
    this.#util.addCSSClass(container, 'webview-container-close');
    this.#cancelClosing = this.#util.after(durations.closing, () => {
      // The user may have pressed the page again while it was closing.
      returnFocus(container, opener);
      this.#removePage();
      this.#util.addCSSClass(container, 'none');
    });
  }

  #openLink(event: Event): void {
    const { currentTarget: link } = event;
    const address = link instanceof HTMLAnchorElement ? this.#util.frameAddress(link.href) : undefined;
    if (!address) return;
    event.preventDefault();
    this.open(address);
  }

  /** Removes the page, but not the header. */
  #removePage(): void {
    const header = this.#container?.firstElementChild;
    if (header) this.#container?.replaceChildren(header);
  }

  /** Creates a new frame for each page. Navigating an existing frame would add an entry to the browser's history. */
  #createFrame(address: string): HTMLIFrameElement {
    const { referrerPolicy, sandbox } = frameRules(this.#config);
    const frame = this.#util.createElement('iframe', ['webview']);
    frame.title = this.#config.accessibilityTitle ?? this.#util.translations.webViewAccessibilityTitle;
    frame.setAttribute('referrerpolicy', referrerPolicy);
    if (sandbox.length > 0) frame.sandbox.add(...sandbox);
    frame.src = address;
    return frame;
  }

  get #closeIcon(): string {
    return this.#config.closeButtonIcon || this.#util.getIcon('close');
  }

  #createCloseButton(): HTMLButtonElement {
    const { closeButtonType = 'icon', closeButtonLabel: title = this.#util.translations.webViewClose } = this.#config;
    const button =
      closeButtonType === 'label'
        ? this.#util.createButton(['webview-button-close', 'title'])
        : this.#util.createIconButton({ css: ['header-icon'], icon: this.#closeIcon, title });
    if (closeButtonType !== 'icon') button.append(title);
    button.title = title;
    button.addEventListener('click', () => this.close());
    return button;
  }

  /**
   * Creates a bar with a link to the page, for sites that refuse to be framed. The client can't detect them, so the bar
   * appears for every page.
   */
  #createHelp(address: string): HTMLElement {
    const { webViewErrorInfoDismiss, webViewErrorInfoText } = this.#util.translations;
    const { errorInfoDismissLabel: title = webViewErrorInfoDismiss, errorInfoText = webViewErrorInfoText } =
      this.#config;
    const help = this.#util.createDiv(['webview-error', 'flex']);
    const text = this.#util.createDiv(['webview-error-text'], '');
    const link = this.#util.createAnchor(address, '', ['webview-alt-link'], {});
    if (link) fillWithLink(text, errorInfoText, link);
    const dismiss = this.#util.createIconButton({
      css: ['webview-error-button-close', 'webview-button-close'],
      icon: this.#closeIcon,
      title,
    });
    dismiss.addEventListener('click', () => {
      returnFocus(help, this.#closeButton);
      help.remove();
    });
    help.append(text, dismiss);
    return help;
  }
}
