/*
 * Assembles the chat window from its header, message pane, footer and web view, and switches it
 * between open and closed. The parts share one `DOMUtil` and mostly one `Labels` object, through
 * which a new locale reaches their texts. An embedded window starts open and has no launcher,
 * which is also why it can't be closed. Otherwise opening and closing swap CSS classes at once,
 * and a timer finishes the change when the animation is over.
 */
import type { ChatLanguage, MergedSettings } from '../../sdk/settings.ts';
import type { ChatStrings } from '../../sdk/strings.ts';
import { Banner } from '../dom/banner.ts';
import { DOMUtil } from '../dom/domUtil.ts';
import { WebViewComponent } from '../webView/webViewComponent.ts';
import { ChatFooterComponent, type FooterEvents } from './chatFooter.ts';
import { ChatHeaderComponent, type HeaderEvents } from './chatHeader.ts';
import { ConversationPane, type PaneEvents } from './conversationPane.ts';
import { askToEnd } from './endPrompt.ts';
import { takeHostElement } from './hostElements.ts';
import { Labels } from './labels.ts';
import { Launcher } from './launcher.ts';
import { MultiLangChatComponent } from './multiLangChat.ts';

/** Duration of the window's opening and closing animations in the style sheet, in milliseconds. */
const transitionDuration = 250;

/**
 * The header's `onEnd` is left out because the window handles it itself: it asks the user first
 * and then calls `onEndConfirmed`.
 */
export interface WidgetEvents extends Omit<HeaderEvents, 'onEnd'>, FooterEvents, PaneEvents {
  /** Called when the user has confirmed the end of the conversation. */
  readonly onEndConfirmed: () => void;
  readonly onLaunch: () => void;
  readonly onSelectLanguage: (language: ChatLanguage) => void;
}

/** Creates the elements of the chat window, and opens and closes it. */
export class WidgetComponent {
  /** The element that is added to the page. */
  readonly element: HTMLElement;
  /** The part of the window that opens and closes. */
  readonly panel: HTMLElement;
  readonly util: DOMUtil;
  readonly header: ChatHeaderComponent;
  readonly pane: ConversationPane;
  readonly footer: ChatFooterComponent;
  readonly languages: MultiLangChatComponent | undefined;
  readonly webView: WebViewComponent;
  readonly #labels = new Labels();
  /**
   * Undefined if the window is embedded.
   */
  readonly #launcher: Launcher | undefined;
  readonly #events: WidgetEvents;
  /**
   * The web view's element that is currently in the panel. `refreshWebView` needs it to put the
   * new one in the same place.
   */
  #webViewElement: HTMLElement;
  #notice: Banner | undefined;
  #isOpen: boolean;
  /**
   * Cancels the unfinished part of the last opening or closing. Does nothing before the first one.
   */
  #stopTransition = () => {};

  constructor(settings: MergedSettings, events: WidgetEvents) {
    const { embedded, enableDraggableButton, linkHandler, name, theme, webViewConfig } = settings;
    this.#events = events;
    this.#isOpen = embedded;
    const usesWebView = linkHandler?.target === `${name}-webview`;
    // The web view is created with `util`, and `util` needs this handler, so neither can come
    // first. Looking up `this.webView` only on a click resolves the cycle.
    const webViewLinkHandler = { onclick: (event: Event) => this.webView.linkHandler.onclick?.(event) };
    this.util = new DOMUtil(usesWebView ? { ...settings, linkHandler: webViewLinkHandler } : settings);
    const util = this.util;
    const labels = this.#labels;
    this.element = util.createDiv(embedded ? ['open'] : ['wrapper', theme, 'collapsed']);
    this.panel = util.createDiv(['widget', 'flex', 'col']);
    this.panel.role = 'region';
    this.panel.setAttribute('aria-labelledby', `${name}-title`);
    // Needs `util`, `#labels`, `#events` and the panel, and must precede the header, which
    // receives the result.
    this.languages = this.#createLanguages();
    const onEnd = () => askToEnd(util, this.panel, events.onEndConfirmed);
    this.header = new ChatHeaderComponent(util, labels, { ...events, onEnd }, this.languages);
    this.pane = new ConversationPane(util, events);
    this.footer = new ChatFooterComponent(util, labels, events);
    this.webView = new WebViewComponent(util, webViewConfig);
    this.#webViewElement = this.webView.render();
    this.#addParts();
    this.element.append(this.panel);
    if (embedded) return;
    // The window starts closed, so the panel is hidden until `open` removes this class.
    util.addCSSClass(this.panel, 'none');
    this.#launcher = new Launcher(util, labels, events.onLaunch);
    if (enableDraggableButton) this.#launcher.makeDraggable(this.element);
    this.element.append(this.#launcher.element);
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  open(): void {
    if (this.#isOpen) return;
    this.#isOpen = true;
    // Also cancels the timer of a `close` less than 250 ms ago, which would otherwise hide the
    // panel again.
    this.#replaceClass('collapsed', 'expanded');
    this.util.removeCSSClass(this.panel, 'none');
    this.#stopTransition = this.util.after(transitionDuration, () => {
      // A double click focuses the launcher again.
      const hadFocus = this.#launcher?.element === document.activeElement;
      this.#showLauncher(false);
      if (hadFocus) this.#takeFocus();
    });
    // Comes after the panel is shown, because hidden elements can neither scroll nor take the
    // focus.
    this.pane.scrollToEnd();
    this.#takeFocus();
  }

  /** Closes the window, unless it's embedded. */
  close(): void {
    if (!this.#isOpen || !this.#launcher) return;
    // Remembers whether the user was working in the window. If not, closing it must not pull the
    // focus to the launcher.
    const hadFocus = this.panel.contains(document.activeElement);
    this.#isOpen = false;
    this.#replaceClass('expanded', 'collapsed');
    this.#showLauncher(true);
    // The panel stays visible until the animation has ended. Opening the window again before that
    // cancels this step.
    this.#stopTransition = this.util.after(transitionDuration, () => {
      this.util.addCSSClass(this.panel, 'none');
      if (hadFocus) this.#launcher?.element.focus();
    });
  }

  setLocale(strings: ChatStrings, locale: string | null): void {
    // Must be compared before the next line passes the new strings to `util`. Only the same object
    // counts as unchanged, not an equal copy.
    const isNew = strings !== this.util.translations;
    this.util.setLocale(strings, locale);
    // Often the strings don't change, because the user's language is selected again for each new connection.
    if (!isNew) return;
    this.#labels.update();
    this.pane.updateLanguage();
    this.refreshWebView();
  }

  setUnread(count: number): void {
    // Has no effect in an embedded window, as it has no launcher.
    this.#launcher?.setCount(count);
  }

  /** Focuses the input, unless the user is working in another part of the page. */
  focusInput(): void {
    const { activeElement } = document;
    // The body is the active element when nothing on the page has the focus.
    const canTakeFocus = !activeElement || activeElement === document.body || this.panel.contains(activeElement);
    if (this.#isOpen && canTakeFocus) this.footer.focusTextArea();
  }

  /** Shows a temporary notice, which replaces the previous one. */
  showNotice(text: string): void {
    // Closes the previous notice first, so that two of them never overlap.
    this.#notice?.close();
    this.#notice = new Banner(this.util, {
      icon: this.util.getIcon('warn'),
      text,
      closeText: this.util.translations.webViewErrorInfoDismiss,
      autoClose: true,
    });
    this.#notice.show(this.pane.element);
  }

  hideNotice(): void {
    this.#notice?.close();
    this.#notice = undefined;
  }

  /** Renders the web view again, for example after its settings have changed. */
  refreshWebView(): void {
    this.webView.close();
    const newElement = this.webView.render();
    this.#webViewElement.replaceWith(newElement);
    this.#webViewElement = newElement;
  }

  destroy(): void {
    this.pane.destroy();
    this.util.destroy();
    this.element.remove();
  }

  #takeFocus(): void {
    // Focus the pane first: on phones, the input doesn't take the focus, and the launcher is about to be hidden.
    this.pane.scroller.focus({ preventScroll: true });
    this.footer.focusTextArea();
  }

  /**
   * The `scroll` elements go into the pane and move with the messages. The `sticky` ones go
   * between the pane and the header or footer, so they stay in place. The order of `append` is the
   * order from top to bottom.
   */
  #addParts(): void {
    const { embedTopStickyId, embedTopScrollId, embedBottomScrollId, embedBottomStickyId } = this.util.settings;
    const takeElement = (id: string | undefined, className: string) => takeHostElement(this.util, id, className);
    this.pane.content.prepend(...takeElement(embedTopScrollId, 'embed-scroll-top'));
    this.pane.scroller.append(...takeElement(embedBottomScrollId, 'embed-scroll-bottom'));
    this.panel.append(
      this.header.element,
      ...takeElement(embedTopStickyId, 'embed-sticky-top'),
      this.pane.element,
      ...takeElement(embedBottomStickyId, 'embed-sticky-bottom'),
      this.footer.element,
      this.#webViewElement,
    );
  }

  #createLanguages(): MultiLangChatComponent | undefined {
    const languages = this.util.settings.multiLangChat?.supportedLangs ?? [];
    // With fewer than two languages there is nothing to choose, so no language menu is created.
    if (languages.length < 2) return undefined;
    return new MultiLangChatComponent(languages, {
      util: this.util,
      labels: this.#labels,
      widget: this.panel,
      onSelect: this.#events.onSelectLanguage,
    });
  }

  /**
   * Stops the pending timer first, so that the end of an earlier transition can't undo the new
   * state.
   */
  #replaceClass(from: string, to: string): void {
    this.#stopTransition();
    this.util.removeCSSClass(this.element, from);
    this.util.addCSSClass(this.element, to);
  }

  #showLauncher(isShown: boolean): void {
    this.#launcher?.element.classList.toggle(this.util.cssClass('none'), !isShown);
  }
}
