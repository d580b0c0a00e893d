/*
 * Shows the region when a message opens, hides it after the last one closes, and floats it above
 * the page while it has a position. Message events, property changes and the popup service all end
 * up in `#show` and `#hide`. Both check `#navigation`, which is set exactly while the area is
 * shown, so repeated or overlapping calls have no effect. The messages themselves aren't stored
 * but read from the document each time.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from '../../composite/viewModel.ts';
import { getElementState } from '../../elements/registry.ts';
import { AgentUtils } from '../../kernel/agent.ts';
import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { computed } from '../../observable/index.ts';
import { MODALITY } from '../../popup/popupOptions.ts';
import { coerceToEngineForm, coerceToKestrix } from '../../popup/position/coerce.ts';
import { position } from '../../popup/position/position.ts';
import { normalizeHorizontalAlignment } from '../../popup/position/readingDirection.ts';
import type { EnginePosition } from '../../popup/position/types.ts';
import { PopupService } from '../../popup/service.ts';
import { getStatus, STATUS } from '../../popup/status.ts';
import { callComponentMethod, getComponentOption } from '../../widget/componentAccess.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import type { MessageItem } from '../message/item.ts';
import { openContent } from '../message/motion.ts';
import { layerClass } from '../message/place.ts';
import { MessagesNavigation } from './navigation.ts';
import type { AreaProperties } from './properties.ts';

const service = PopupService.getInstance();

const isMessage = (node: unknown): node is HTMLElement =>
  node instanceof HTMLElement && node.localName === 'kx-message';

/**
 * Shows messages within the page, or floating above it at a position. The area is hidden when there are no messages.
 */
export class MessagesViewModel implements ViewModel<AreaProperties> {
  readonly containerId: string;
  readonly containerClasses = computed(() => `kx-messages-container kx-messages-${this.context.properties.display}`);
  /**
   * An empty translation also falls back to the default text.
   */
  readonly label = computed(() => this.context.properties.translations?.labelLandmark || getText('labelLandmark'));

  /**
   * Tells the first connection, which opens the messages in the markup, from later ones.
   */
  #isNew = true;
  /** Defined while the area shows messages. */
  #navigation: MessagesNavigation | undefined;

  constructor(private readonly context: ViewModelContext<AreaProperties>) {
    this.containerId = `${context.uniqueId}_mc`;
    // On iOS, messages that open or close would otherwise make the page scroll.
    if (AgentUtils.getAgentInfo().os === AgentUtils.OS.IOS) context.element.style.overflow = 'hidden';
  }

  /**
   * A later connection shows the area again if it still has messages. If the element has only
   * moved to or from the floating layer, `#navigation` is still set and `#show` returns at once.
   */
  connected(): void {
    // On the first call, the content isn't bound yet.
    if (this.#isNew) queueMicrotask(() => void this.#openInline());
    else if (this.#messages.length > 0) this.#show();
    this.#isNew = false;
  }

  disconnected(): void {
    queueMicrotask(() => {
      // Moving the element between the page and the layer for floating messages also disconnects it.
      if (!this.context.element.isConnected) this.#hide();
    });
  }

  /**
   * An emptied list hides the area, but new items don't show it here: that happens when their
   * messages open. The comparison of `!value` and `!previousValue` is true only if a position
   * appears or disappears. A change from one position to another just places the area again.
   */
  propertyChanged({ property, value, previousValue }: ViewModelPropertyChange): void {
    if (property === 'messages') {
      queueMicrotask(() => this.#messages.length === 0 && this.#hide());
    } else if (this.#navigation && property === 'position' && !value !== !previousValue) {
      if (value) this.#floatAbovePage();
      else this.#returnToPage();
    } else if (property === 'position' || property === 'display') {
      this.place();
    }
  }

  /** Closes all messages with this content. */
  close(item: MessageItem): void {
    // `#messages` is a new array, so messages that are removed during the loop don't make it skip
    // others.
    for (const message of this.#messages) {
      if (compareValues(getComponentOption(message, 'message'), item)) callComponentMethod(message, 'close');
    }
  }

  closeAll(): void {
    for (const message of this.#messages) callComponentMethod(message, 'close');
  }

  /**
   * Runs before a message opens, but only has an effect if the area isn't shown yet.
   */
  readonly handleBeforeOpen = (): void => this.#show();

  /**
   * The focus and the neighbor have to be determined before `remove`, which takes the message out
   * of the list and can drop the focus to the body. With messages a, b and c, closing b (index 1)
   * selects c. Closing c (index 2) finds nothing at index 3 and selects b. A single message has no
   * neighbor, so the area is hidden.
   */
  readonly handleClose = ({ target, detail }: CustomEvent<{ originalEvent?: Event }>): void => {
    if (!isMessage(target)) return;
    const { activeElement, body } = document;
    const losesFocus = activeElement === body || target.contains(activeElement);
    const messages = this.#messages;
    const index = messages.indexOf(target);
    const next = messages[index + 1] ?? messages[index - 1];
    target.remove();
    if (!next) {
      this.#hide();
      return;
    }
    // The focus moves on only if a user action closed the message and the focus would be lost.
    // Other closings must not pull the user into the messages.
    if (detail.originalEvent && losesFocus) this.#navigation?.enter(next);
    this.place();
  };

  readonly handleFocus = (): void => this.#navigation?.enter(this.#messages[0]);

  /**
   * Within the page, Tab follows the normal order. Only a floating area keeps it inside.
   */
  readonly handleKey = (event: KeyboardEvent): void => {
    if (this.#isFloating) this.#navigation?.keepTab(event);
  };

  /** Repositions floating messages after their size or the position has changed. */
  readonly place = (): void => {
    if (this.#isFloating) position(this.context.element, this.#position);
  };

  get #container(): Element | null {
    return this.context.element.firstElementChild;
  }

  /**
   * In document order, which decides what F6 enters first and which message is next after a
   * closing.
   */
  get #messages(): readonly HTMLElement[] {
    return [...(this.#container?.querySelectorAll('kx-message') ?? [])].filter(isMessage);
  }

  /**
   * Asks for the popup status instead of the `position` property, so nothing is placed unless the
   * popup is open.
   */
  get #isFloating(): boolean {
    return getStatus(this.context.element) === STATUS.OPEN;
  }

  /** Keeps the messages in the window, even if the element that they're positioned at is scrolled out of view. */
  get #position(): EnginePosition {
    const request = coerceToKestrix(this.context.properties.position, { collision: 'fit', of: 'window' });
    return coerceToEngineForm(normalizeHorizontalAlignment(request, getReadingDirection() === 'rtl'));
  }

  /**
   * `#navigation` must be set before the area floats, because moving the element to the layer
   * connects it again and leads back here.
   */
  #show(): void {
    const container = this.#container;
    if (this.#navigation || !(container instanceof HTMLElement)) return;
    this.#navigation = new MessagesNavigation(
      container,
      (key) => this.context.properties.translations?.ariaLiveRegion?.[key] || getText(`ariaLiveRegion.${key}`),
    );
    container.hidden = false;
    subtreeShown(container);
    if (this.context.properties.position) this.#floatAbovePage();
  }

  /**
   * `end` comes first, because it looks at where the focus is, and hiding the container could
   * change that. `#navigation` is cleared before the popup closes, so that a call from the popup's
   * `close` or `remove` event returns at once.
   */
  #hide(): void {
    const container = this.#container;
    if (!this.#navigation || !(container instanceof HTMLElement)) return;
    this.#navigation.end();
    this.#navigation = undefined;
    container.hidden = true;
    subtreeHidden(container);
    this.#returnToPage();
  }

  /**
   * The popup is modeless, so the page stays usable. If the service closes or removes it, the area
   * is hidden as well.
   */
  #floatAbovePage(): void {
    service.open({
      popup: this.context.element,
      position: this.#position,
      layerSelectors: layerClass,
      modality: MODALITY.MODELESS,
      customElement: true,
      events: { refresh: this.place, close: () => this.#hide(), remove: () => this.#hide() },
    });
  }

  /**
   * Also runs when an area that never floated is hidden. It resets `hidden` and `aria-hidden` on
   * the element, since either would keep later messages from users.
   */
  #returnToPage(): void {
    const { element } = this.context;
    service.close({ popup: element });
    element.hidden = false;
    element.ariaHidden = null;
    subtreeShown(element);
  }

  /**
   * Unsupported children are removed even if there is a list, but only an area without one opens
   * its slotted messages. They open at the same time, after the container is shown. The busy state
   * ends in `finally`, so a failed opening can't leave it pending.
   */
  async #openInline(): Promise<void> {
    const { element, properties } = this.context;
    const nodes = getElementState(element)?.getSlotMap()?.[''] ?? [];
    for (const node of nodes) if (!isMessage(node)) this.#removeUnsupportedNode(node);
    const contents = nodes.filter(isMessage).flatMap(({ firstElementChild }) => firstElementChild ?? []);
    if (properties.messages || contents.length === 0) return;
    const endBusyState = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: 'kx-messages is busy opening inlined messages' });
    this.#show();
    try {
      await Promise.all(contents.map((content) => content instanceof HTMLElement && openContent(content)));
    } finally {
      endBusyState();
    }
  }

  #removeUnsupportedNode(node: Node): void {
    const name = node.nodeName.toLowerCase();
    if (name === 'kx-bind-if') return;
    Logger.error(
      `Kestrix kx-messages: can contain only kx-message children in its default slot. Found <${name}> instead.`,
    );
    node.parentNode?.removeChild(node);
  }
}

/**
 * The key is relative: "labelLandmark" becomes "kx-kxMessages.labelLandmark".
 */
function getText(key: string): string {
  return Translations.getTranslatedString(`kx-kxMessages.${key}`);
}
