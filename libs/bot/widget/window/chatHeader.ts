/*
 * Builds the bar at the top of the window and passes clicks on its actions to the callbacks in
 * `HeaderEvents`. The constructor creates everything once: logo, title with status line, host
 * element, then the actions, which `placeHeaderActions` splits into buttons and menu items. Each
 * action is registered by name, so that later calls can disable, hide or relabel it wherever it
 * was placed. Texts are written by functions added to `Labels`, which run again when the language
 * changes. Only the connection state and the audio switch are kept here as changing state.
 */
import { ConnectionState } from '../../core/transport.ts';
import type { TextKey } from '../../sdk/strings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import type { BuiltInIcon } from '../dom/icons.ts';
import { createListItem, PopupMenu, setDisabled } from '../dom/popupMenu.ts';
import { type HeaderAction, placeHeaderActions } from './headerActions.ts';
import { takeHostElement } from './hostElements.ts';
import { type Labels, setLabel } from './labels.ts';
import type { MultiLangChatComponent } from './multiLangChat.ts';

export interface HeaderEvents {
  readonly onEnd: () => void;
  readonly onClose: () => void;
  readonly onClear: () => void;
  /**
   * Receives the state after the click, so `false` means that the user has just turned the audio
   * off.
   */
  readonly onAudioToggle: (isOn: boolean) => void;
}

interface ActionLook {
  readonly icon: BuiltInIcon;
  readonly text: TextKey;
}

/**
 * Actions whose look never changes. The look of 'tts' depends on the audio state, so `#lookOf`
 * chooses it.
 */
const looks: Readonly<Record<Exclude<HeaderAction, 'tts'>, ActionLook>> = {
  'end-conversation': { icon: 'close', text: 'endConversation' },
  collapse: { icon: 'collapse', text: 'close' },
  clear: { icon: 'clearHistory', text: 'clear' },
};

/** Text and class for each state of the connection. Hosts can style the classes. */
const statuses = {
  [ConnectionState.Connecting]: { text: 'connecting', css: 'connecting' },
  [ConnectionState.Open]: { text: 'connected', css: 'connected' },
  [ConnectionState.Closing]: { text: 'closing', css: 'connecting' },
  [ConnectionState.Closed]: { text: 'disconnected', css: 'disconnected' },
} as const;

/** The header of the window, with the title and the actions for the whole conversation. */
export class ChatHeaderComponent {
  readonly element: HTMLElement;
  readonly #util: DOMUtil;
  readonly #labels: Labels;
  readonly #events: HeaderEvents;
  /**
   * Holds only the actions that the settings offer. Looking up another one gives undefined, and
   * the methods that disable or hide it then do nothing.
   */
  readonly #actions = new Map<HeaderAction, HTMLElement>();
  readonly #updateStatus: () => void;
  #state: ConnectionState = ConnectionState.Closed;
  #isAudioOn: boolean;

  constructor(util: DOMUtil, labels: Labels, events: HeaderEvents, languages: MultiLangChatComponent | undefined) {
    this.#util = util;
    this.#labels = labels;
    this.#events = events;
    // Must be set before `#createActions` runs, because the icon and text of the audio action are
    // chosen from it.
    this.#isAudioOn = !util.settings.initBotAudioMuted;
    this.element = util.createDiv(['header', 'flex']);
    const { icons, customHeaderElementId: customElementId } = util.settings;
    // An empty string means that the host doesn't want a logo.
    if (icons?.logo !== '') this.element.append(this.#createLogo());
    const [info, updateStatus] = this.#createInfo();
    this.#updateStatus = updateStatus;
    this.element.append(info, util.createDiv(['header-gap']));
    this.element.append(
      ...takeHostElement(util, customElementId, 'header-custom-element'),
      this.#createActions(languages),
    );
    // Matches the initial state, which is closed. It has to follow `#createActions`, since the
    // action is looked up among the registered ones.
    this.disable(true);
  }

  /** Disables ending the conversation, which requires a connection. */
  disable(isDisabled: boolean): void {
    this.#setDisabled('end-conversation', isDisabled);
  }

  /**
   * Changes only the status line. Whether the conversation can be ended is set separately, with
   * `disable`.
   */
  setConnectionState(state: ConnectionState): void {
    this.#state = state;
    this.#updateStatus();
  }

  /** Disables reading answers aloud, which isn't possible while their language is unknown. */
  disableTTSButton(isDisabled: boolean): void {
    this.#setDisabled('tts', isDisabled);
  }

  showTTSButton(isShown: boolean): void {
    this.#actions.get('tts')?.classList.toggle(this.#util.cssClass('none'), !isShown);
  }

  #setDisabled(name: HeaderAction, isDisabled: boolean): void {
    const action = this.#actions.get(name);
    if (action) setDisabled(this.#util, action, isDisabled);
  }

  #createLogo(): Element {
    const logo = this.#util.createImageIcon({ icon: this.#util.getIcon('logo'), iconCss: ['logo'] });
    // The title says the same, so screen readers can skip the logo.
    logo.ariaHidden = 'true';
    return logo;
  }

  /**
   * Creates the title, and below it the host's subtitle or the state of the connection. Also returns a function that
   * updates them.
   */
  #createInfo(): readonly [HTMLElement, () => void] {
    const util = this.#util;
    const info = util.createDiv(['header-info-wrapper']);
    const title = util.createDiv(['title'], '');
    title.id = `${util.cssPrefix}-title`;
    const statusLine = util.createDiv([], '');
    statusLine.role = 'status';
    info.append(title, statusLine);
    // Reads the translations and the state on each run, so the same function serves both a new
    // language and a new connection state.
    const update = () => {
      const { chatTitle, chatSubtitle } = util.translations;
      title.textContent = chatTitle;
      title.title = chatTitle;
      const { text, css } = statuses[this.#state];
      // A subtitle from the host takes precedence over the connection state. Without a subtitle
      // and with `showConnectionStatus` off, the text is empty and the line gets hidden below.
      statusLine.textContent = chatSubtitle || (util.settings.showConnectionStatus ? util.translations[text] : '');
      // Removes the classes of the previous run. Otherwise a line that went from connecting to
      // connected would have both classes.
      statusLine.className = '';
      util.addCSSClass(statusLine, ...(chatSubtitle ? ['subtitle'] : ['connection-status', css]));
      statusLine.hidden = !statusLine.textContent;
    };
    this.#labels.add(update);
    return [info, update];
  }

  #createActions(languages: MultiLangChatComponent | undefined): HTMLElement {
    const util = this.#util;
    const container = util.createDiv(['header-actions', 'flex']);
    const { buttons, menu } = placeHeaderActions(util.settings);
    const items = menu.map((name) => this.#createItem(name));
    const isInMenu = items.length > 0;
    // The language selection joins the menu only if actions have already made one necessary.
    // Otherwise it gets a button of its own, so there is never a menu with just the languages.
    if (isInMenu && languages) items.push(languages.createMenuItem());
    if (isInMenu) container.append(...this.#createMenu(items));
    else if (languages) container.append(...languages.createButton());
    // The list starts with the most important action, which belongs at the outer end. For example,
    // 'end-conversation' and 'collapse' are appended as 'collapse', 'end-conversation', after the
    // menu or language button.
    container.append(...buttons.toReversed().map((name) => this.#createButton(name)));
    return container;
  }

  #createButton(name: HeaderAction): HTMLElement {
    const { icon, text } = this.#lookOf(name);
    const button = this.#util.createIconButton({
      css: ['header-button'],
      icon: this.#util.getIcon(icon),
      iconCss: ['header-button-icon'],
      title: this.#util.translations[text],
    });
    button.addEventListener('click', () => this.#run(name));
    return this.#register(name, button);
  }

  #createItem(name: HeaderAction): HTMLElement {
    const { icon, text } = this.#lookOf(name);
    const item = createListItem(this.#util, {
      id: '',
      text: this.#util.translations[text],
      value: name,
      icon: this.#util.getIcon(icon),
      cssClass: 'action-item',
      onClick: () => this.#run(name),
    });
    return this.#register(name, item);
  }

  /**
   * Makes an element known under the name of its action, for buttons and menu items alike. The ID
   * set here replaces the empty one that `#createItem` passes.
   */
  #register(name: HeaderAction, element: HTMLElement): HTMLElement {
    element.id = `${this.#util.cssPrefix}-${name}`;
    this.#actions.set(name, element);
    // Calls `#lookOf` on each run instead of keeping the text, so after a language change the
    // audio action still gets the label for its current state.
    this.#labels.add(() => setLabel(element, this.#util.translations[this.#lookOf(name).text]));
    return element;
  }

  /**
   * Returns the button and the popup as siblings, for the caller to append in this order.
   */
  #createMenu(items: readonly HTMLElement[]): readonly HTMLElement[] {
    const util = this.#util;
    const id = `${util.cssPrefix}-action-menu`;
    const title = util.translations.showOptions;
    const button = util.createIconButton({ css: ['header-button'], icon: util.getIcon('chevronDown'), title });
    button.id = `${id}-button`;
    this.#labels.add(() => setLabel(button, util.translations.showOptions));
    return [button, new PopupMenu(util, { id, css: ['action-menu'], button, items }).element];
  }

  #lookOf(name: HeaderAction): ActionLook {
    if (name !== 'tts') return looks[name];
    return this.#isAudioOn ? { icon: 'ttsOn', text: 'audioResponseOn' } : { icon: 'ttsOff', text: 'audioResponseOff' };
  }

  #run(name: HeaderAction): void {
    const { onAudioToggle, onClear, onClose, onEnd } = this.#events;
    if (name === 'end-conversation') onEnd();
    if (name === 'collapse') onClose();
    if (name === 'clear') onClear();
    if (name !== 'tts') return;
    // The state changes first, because the new icon and the callback both depend on it. If audio
    // was on, one click sets `false`, shows 'ttsOff' and calls `onAudioToggle(false)`.
    this.#isAudioOn = !this.#isAudioOn;
    this.#updateAudioAction();
    onAudioToggle(this.#isAudioOn);
  }

  /**
   * Replaces the icon in place, so the element, its ID and its click listener stay the same.
   */
  #updateAudioAction(): void {
    const action = this.#actions.get('tts');
    const oldIcon = action?.querySelector('svg, img');
    if (!action || !oldIcon) return;
    const { icon, text } = this.#lookOf('tts');
    const title = this.#util.translations[text];
    const newIcon = this.#util.createImageIcon({ icon: this.#util.getIcon(icon), title });
    // Takes over the class of the old icon, which keeps the styling without having to know whether
    // the action is a button or a menu item.
    newIcon.setAttribute('class', oldIcon.getAttribute('class') ?? '');
    oldIcon.replaceWith(newIcon);
    // Comes after the replacement, because `setLabel` looks for the icon inside the element and
    // must find the new one.
    setLabel(action, title);
  }
}
