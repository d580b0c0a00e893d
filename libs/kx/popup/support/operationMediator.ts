import { Context } from '../../kernel/busy/context.ts';
import { Deferred } from '../../kernel/deferred.ts';
import { Logger } from '../../kernel/logger.ts';

export type PopupOperation = 'open' | 'close';

/** What is logged of a second request, with the name of the widget and the operations in their places. */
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
 * Stands for the opening or closing of a popup until its element tells that this has happened. For so long the page is
 * busy, and what else is asked of the popup waits or is dropped.
 */
export class PopupOperationMediator {
  readonly #completed = new Deferred<void>();
  readonly #ended = new AbortController();
  #pending: PopupOperation | 'none';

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
    // A popup that could not open has closed again.
    element.addEventListener(eventTypeOf('close', isCustomElement), complete, { signal });
    const description = () => `${widgetName} identified by '${element.id}' is busy with: ${operation}`;
    const endBusyState = Context.getContext(element).getBusyContext().addBusyState({ description });
    signal.addEventListener('abort', endBusyState);
  }

  get pendingOperation(): PopupOperation | 'none' {
    return this.#pending;
  }

  /** Kept when the operation has completed. */
  get whenReady(): Promise<void> {
    return this.#completed.promise;
  }

  /** Whether a request has to be dropped by its caller. If it is not the same again, the method is called later. */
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
    void this.#completed.promise.then(() => {
      // The page may have gone meanwhile, and its popup must not come up over another one.
      if (operation === 'close' || this.element.isConnected) component[methodName](...parameters);
    });
    return true;
  }

  /** Stops, as when the popup is destroyed. What waits is dropped. */
  destroy(): void {
    this.#pending = 'none';
    this.#ended.abort();
  }
}

/** "kxOpen" of elements and "kxopen" of plain widgets. */
function eventTypeOf(operation: PopupOperation, isCustomElement: boolean): string {
  const [first = '', ...rest] = operation;
  return `kx${isCustomElement ? first.toUpperCase() : first}${rest.join('')}`;
}
