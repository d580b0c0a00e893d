/*
 * Drives one message element from its insertion into the page until it's closed. The properties
 * reach the view through computed values, except the timestamp, which passes through an
 * asynchronous formatter. `connected` opens the message in a microtask; once it's open, watchers
 * run the closing timer and the swipe detection until it closes or leaves the page. The button,
 * Escape, swipes, the timer and `close()` all end in `#close`, where the current operation decides
 * whether the call runs now, waits for the opening or is ignored.
 */
import type { ViewModel, ViewModelContext } from '../../composite/viewModel.ts';
import { Context } from '../../kernel/busy/context.ts';
import { holdFocusNear } from '../../kernel/dom/keyboardFocus.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { isTouchSupported } from '../../kernel/dom/recentInput.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { computed, observable, watch } from '../../observable/index.ts';
import { type PopupOperation, PopupOperationMediator } from '../../popup/support/operationMediator.ts';
import { attachGestures, detachGestures, RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import { InactivityTimer } from './inactivityTimer.ts';
import { closingDelayOf, type MessageItem, severityOf, styleOf } from './item.ts';
import { closeContent, openContent } from './motion.ts';
import { isFloating, isInline } from './place.ts';
import type { MessageProperties, MessageTranslations } from './properties.ts';
import { playSound } from './sound.ts';

/**
 * Compares calendar days in the user's time zone. An unparsable text gives "Invalid Date", which
 * never equals today, so it goes on to the formatter.
 */
const isToday = (timestamp: string) => new Date(timestamp).toDateString() === new Date().toDateString();

/**
 * Formats the time of a message, with the date unless that is today. Returns an empty text if the timestamp is invalid.
 */
async function formatTimeStamp(timestamp: string): Promise<string> {
  // Stays outside the `try`, so that a failed import is logged by `#showTimeStamp` as a loading
  // error, not as an invalid timestamp.
  const { IntlDateTimeConverter } = await import('../../locale/dates/intlDateTimeConverter.ts');
  try {
    const pattern = isToday(timestamp) ? 'hh:mm a' : 'MM/dd/yy, hh:mm a';
    return new IntlDateTimeConverter({ pattern }).format(timestamp);
  } catch {
    Logger.info(`Kestrix kx-message: Invalid value for message.timestamp: ${timestamp}`);
    return '';
  }
}

const operationTexts = {
  ignored:
    "Kestrix %s: invoked a '%s' operation while pending animation of the same type of operation. The second request will be ignored.",
  queued:
    "Kestrix %s: invoked a '%s' operation while pending animation of a '%s' operation. The second request will be invoked after the pending operation completes.",
};

/**
 * A message to the user. It opens when it's added to the page, and closes when the user closes it or its time is up.
 */
export class MessageViewModel implements ViewModel<MessageProperties> {
  readonly containerId: string;
  readonly createdAt = new Date().toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });
  readonly timestamp = observable('');

  readonly severity = computed(() => severityOf(this.#message));
  readonly category = computed(() => this.#findCategory());
  readonly summary = computed(() => this.#message.summary);
  readonly detail = computed(() => this.#message.detail);
  readonly hasDetail = computed(() => !!this.#message.detail || !!this.context.slotCounts.detail);
  /**
   * A missing or null value counts as "defaults", but an empty text doesn't, so with `''` the user
   * can't close the message.
   */
  readonly isClosable = computed(() => (this.#message.closeAffordance ?? 'defaults') === 'defaults');
  readonly closeLabel = computed(() => this.#translations.labelCloseIcon || getText('labelCloseIcon'));
  readonly closingDelay = computed(() => closingDelayOf(this.#message));

  readonly containerClasses = computed(() => `kx-message-container kx-message-${styleOf(this.severity.value)}`);
  readonly iconClasses = computed(() =>
    this.#message.icon
      ? 'kx-message-status-icon kx-message-custom-icon'
      : `kx-message-status-icon vkm-icon kx-message-${styleOf(this.severity.value)}-icon`,
  );
  readonly iconStyle = computed(() => ({ backgroundImage: imageAt(this.#message.icon) }));
  /** Messages that close by themselves have a less prominent close button. */
  readonly closeClasses = computed(() =>
    this.closingDelay.value
      ? 'vkm-icon-button kx-message-close kx-message-close-quiet'
      : 'vkm-icon-button kx-message-close',
  );
  /** Screen readers read errors and warnings immediately, and other messages when they're idle. */
  readonly role = computed(() => (['confirmation', 'info'].includes(this.severity.value) ? 'status' : 'alert'));

  /**
   * `closed` is final: adding the element again doesn't reopen it. During the closing animation
   * the state is still `open`, and the pending operation stops repeated calls.
   */
  #state: 'new' | 'opening' | 'open' | 'closed' = 'new';
  #operation: PopupOperationMediator | undefined;
  #timer: InactivityTimer | undefined;
  /** Functions that stop everything that runs only while the message is open and in the page. */
  #stopFunctions: (() => void)[] = [];
  #stopWatchingTimeStamp: (() => void) | undefined;

  constructor(private readonly context: ViewModelContext<MessageProperties>) {
    this.containerId = `${context.uniqueId}_mc`;
  }

  connected(): void {
    // Reads the timestamp synchronously, so that the watcher depends on it.
    this.#stopWatchingTimeStamp = watch(() => void this.#showTimeStamp(this.#message.timestamp));
    // Applies when an open message is moved within the page. `disconnected` ended its timer, so
    // the full delay starts again.
    if (this.#state === 'open') this.#startTimerAndSwipes();
    // On the first call, the content isn't bound yet.
    if (this.#state === 'new') queueMicrotask(() => void this.#open());
  }

  disconnected(): void {
    this.#stopWatchingTimeStamp?.();
    this.#stopTimerAndSwipes();
  }

  close(): void {
    void this.#close();
  }

  readonly closeByUser = (event: Event): void => void this.#close(event);

  readonly handleKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || event.defaultPrevented || !this.isClosable.value) return;
    event.preventDefault();
    event.stopPropagation();
    void this.#close(event);
  };

  /**
   * Closes for swipes up or towards the end of the reading direction: right in left-to-right
   * pages, left in right-to-left ones. Whether the user may close the message is decided in
   * `#updateSwipeDetection`, which attaches gestures only then.
   */
  readonly handleSwipe = (event: Event): void => {
    if (!(event instanceof RecognizedGestureEvent) || event.gesture.pointerType === 'mouse') return;
    const outwards = getReadingDirection() === 'rtl' ? 'left' : 'right';
    if (event.gesture.direction !== outwards && event.gesture.direction !== 'up') return;
    event.preventDefault();
    void this.#close(event);
  };

  get #message(): MessageItem {
    return this.context.properties.message ?? {};
  }

  get #translations(): MessageTranslations {
    return this.context.properties.translations ?? {};
  }

  get #container(): HTMLElement | undefined {
    const { firstElementChild: container } = this.context.element;
    return container instanceof HTMLElement ? container : undefined;
  }

  #findCategory(): string {
    const severity = this.severity.value;
    if (this.context.properties.displayOptions?.category === 'none') return '';
    // Uses `||` rather than `??`, so that empty texts also fall through to the next source.
    return this.#message.category || this.#translations.categories?.[severity] || getText(`categories.${severity}`);
  }

  async #showTimeStamp(timestamp: string | null | undefined): Promise<void> {
    if (!timestamp) {
      this.timestamp.value = '';
      return;
    }
    const endBusyState = this.#addBusyState('kx-message is busy loading required libraries and processing timestamp');
    try {
      const text = await formatTimeStamp(timestamp);
      // The message may have changed during the import. A result for an older timestamp is
      // dropped, so it can't overwrite the newer one.
      if (timestamp === this.#message.timestamp) this.timestamp.value = text;
    } catch (error) {
      Logger.error('Kestrix kx-message: Failed to load the date-time converter: %o', error);
    } finally {
      endBusyState();
    }
  }

  #addBusyState(description: string): () => void {
    return Context.getContext(this.context.element).getBusyContext().addBusyState({ description });
  }

  async #open(): Promise<void> {
    const container = this.#container;
    // An element that is moved before the microtask runs queues this method twice; the second run
    // stops here.
    if (!container || this.#state !== 'new') return;
    this.#state = 'opening';
    if (isInline(this.context.element)) {
      this.#finishOpening();
      return;
    }
    // Must come before the event, so that a listener that calls `close` finds the opening pending
    // and its call is postponed.
    this.#startOperation('open');
    this.#dispatch('kxBeforeOpen');
    await openContent(container);
    this.#finishOpening();
    this.#dispatch('kxOpen');
  }

  #finishOpening(): void {
    this.#state = 'open';
    const { sound } = this.#message;
    if (sound) playSound(sound);
    // The element may have been removed during the animation. In that case `connected` starts
    // these when it returns.
    if (this.context.element.isConnected) this.#startTimerAndSwipes();
  }

  async #close(originalEvent?: Event): Promise<void> {
    const container = this.#container;
    if (!container || this.#state === 'closed') return;
    this.#stopTimerAndSwipes();
    // Lets the mediator repeat the call by its method name after a pending opening, with the
    // original event preserved.
    const repeatedCall = { close: () => this.#close(originalEvent) };
    if (this.#operation?.isOperationPending(repeatedCall, 'close', 'close', [])) return;
    this.#startOperation('close');
    // Must run before the content is hidden, while the focus can still be inside the message.
    const returnFocus = holdFocusNear(this.context.element);
    await closeContent(container);
    this.#state = 'closed';
    // Listeners may move the focus to another message.
    this.#dispatch('kxClose', originalEvent);
    returnFocus();
  }

  #startOperation(operation: PopupOperation): void {
    this.#operation = new PopupOperationMediator(this.context.element, operation, 'kx-message', true, operationTexts);
  }

  #dispatch(type: string, originalEvent?: Event): void {
    // `originalEvent` is present only if the user closed the message, not after a timeout or a
    // call of `close()`.
    const detail = { message: this.context.properties.message, ...(originalEvent && { originalEvent }) };
    this.context.element.dispatchEvent(new CustomEvent(type, { bubbles: true, detail }));
  }

  /** Starts the closing timer and the detection of swipes. */
  #startTimerAndSwipes(): void {
    this.#stopTimerAndSwipes();
    // Two separate watchers, so that a change of `closeAffordance` doesn't restart the closing
    // timer. A new `autoTimeout` does restart it, with the full new delay.
    this.#stopFunctions = [watch(() => this.#restartTimer()), watch(() => this.#updateSwipeDetection())];
  }

  #stopTimerAndSwipes(): void {
    for (const end of this.#stopFunctions) end();
    this.#stopFunctions = [];
    this.#timer?.end();
    if (this.#container) detachGestures(this.#container);
  }

  #restartTimer(): void {
    const delay = this.closingDelay.value;
    this.#timer?.end();
    this.#timer =
      this.#container && delay ? new InactivityTimer(this.#container, delay, () => this.close()) : undefined;
  }

  #updateSwipeDetection(): void {
    // Read before the early return, so that the watcher depends on it in every case.
    const isClosable = this.isClosable.value;
    const container = this.#container;
    if (!container) return;
    detachGestures(container);
    if (!isClosable || !isTouchSupported()) return;
    // Users can still scroll the page with a finger that starts on a message within it.
    const touchAction = isFloating(container) ? {} : { touchAction: 'pan-y pinch-zoom' };
    attachGestures(container, { swipe: 'any', ...touchAction });
  }
}

function getText(key: string): string {
  return Translations.getTranslatedString(`kx-kxMessage.${key}`);
}

/** Escapes characters that could end the quoted URL. */
function imageAt(address: string | null | undefined): string {
  // For example, `a"b.png` becomes `url("a%22b.png")`.
  return address ? `url("${address.replace(/["\\\n]/g, encodeURIComponent)}")` : '';
}
