import { Context } from '../../kernel/busy/context.ts';
import { Deferred } from '../../kernel/deferred.ts';
import { Logger } from '../../kernel/logger.ts';

export type PopupOperation = 'open' | 'close';

/** Messages to log for a second request. The placeholders are the name of the widget and the operations. */
interface Texts {
  readonly ignored: string;
  readonly queued: string;
}

const popupTexts: Texts = {
  ignored:
    "An %s instance invoked a '%s' operation while pending animation of the same type of operation.  The second request will be ignored.",
  queued:
    "An %s instance invoked a '%s' operation while pending animation of a '%s' operation. The second request will be invoked after the pending operation completes.",
};

/**
 * Tracks the opening or closing of a popup until its element fires the event for it. Until then, the page is busy, and
 * other requests for the popup are queued or ignored.
 */
export class PopupOperationMediator {
  readonly #completed = new Deferred<void>();
  readonly #ended = new AbortController();
  #pending: PopupOperation | 'none';
  #isCloseQueued = false;

  constructor(
    private readonly element: HTMLElement,
    operation: PopupOperation,
    private readonly widgetName: string,
    isCustomElement: boolean,
    private readonly texts = popupTexts,
  ) {
    this.#pending = operation;
    const { signal } = this.#ended;
    const complete = ({ target }: Event) => {
      if (target !== element) return;
      this.destroy();
      this.#completed.resolve();
    };
    element.addEventListener(eventTypeOf(operation, isCustomElement), complete, { signal });
    // A popup that failed to open is closed again.
    element.addEventListener(eventTypeOf('close', isCustomElement), complete, { signal });
    const description = () => `${widgetName} identified by '${element.id}' is busy with: ${operation}`;
    const endBusyState = Context.getContext(element).getBusyContext().addBusyState({ description });
    signal.addEventListener('abort', endBusyState);
  }

  get pendingOperation(): PopupOperation | 'none' {
    return this.#pending;
  }

  /** Whether the popup will close as soon as it has opened. */
  get isCloseQueued(): boolean {
    return this.#isCloseQueued;
  }

  /** Resolves when the operation has completed. */
  get whenReady(): Promise<void> {
    return this.#completed.promise;
  }

  /**
   * Whether an operation is pending, so that the caller must not handle the request now. A request to close a popup
   * that is opening, or to open one that is closing, is repeated afterwards.
   */
  isOperationPending<Name extends string, Parameters extends readonly unknown[]>(
    component: { readonly [name in Name]: (...parameters: Parameters) => unknown },
    operation: PopupOperation,
    methodName: Name,
    parameters: Parameters,
  ): boolean {
    const pending = this.#pending;
    if (pending === 'none') return false;
    if (operation === pending) {
      Logger.info(this.texts.ignored, this.widgetName, operation);
      return true;
    }
    Logger.info(this.texts.queued, this.widgetName, operation, pending);
    if (operation === 'close' && !this.#isCloseQueued) {
      this.#isCloseQueued = true;
      // Pressing a popup that is about to close must not move the focus into it.
      const { signal } = this.#ended;
      this.element.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    }
    void this.#completed.promise.then(() => {
      // The user may have left the page in the meantime. Its popup must not open above another page.
      if (operation === 'close' || this.element.isConnected) component[methodName](...parameters);
    });
    return true;
  }

  /** Stops tracking, such as when the popup is destroyed. Queued requests are dropped. */
  destroy(): void {
    this.#pending = 'none';
    this.#ended.abort();
  }
}

/** Returns "kxOpen" for custom elements and "kxopen" for other widgets. */
function eventTypeOf(operation: PopupOperation, isCustomElement: boolean): string {
  const [first = '', ...rest] = operation;
  return `kx${isCustomElement ? first.toUpperCase() : first}${rest.join('')}`;
}
