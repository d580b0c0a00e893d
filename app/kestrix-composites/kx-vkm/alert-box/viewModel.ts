import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import type { AlertChoice, AlertOptions, ConfirmOptions } from '../../../dialogs/alertOptions.ts';
import { ModalPopup } from '../../../dialogs/modalPopup.ts';
import { say } from '../../../i18n/common.ts';

type Answer = (choice: AlertChoice | null) => void;

const ignore = (): void => {};

interface QueuedDialog {
  readonly type: 'alert' | 'confirm' | 'loading';
  /** True if the caller needs the user's answer, so that no other dialog may replace this one. */
  readonly isAwaited: boolean;
  readonly applyOptions: () => void;
  isInProgress?: boolean;
}

/**
 * Shows one dialog at a time. A new dialog replaces the open one, unless the open dialog's caller needs an answer. In
 * that case, the new dialog is queued.
 */
export class alertBoxViewModel implements ViewModel {
  readonly type = observable<'init' | 'alert' | 'confirm' | 'loading' | 'refreshAlert'>('init');
  readonly title = observable('');
  readonly message = observable('');
  readonly primaryActionLabel = observable('');
  readonly secondaryActionLabel = observable('');
  readonly loadingProgressValue = observable(0);
  readonly loadingProgressText = observable('');

  callback: Answer = ignore;
  loadingCancelCallback = ignore;
  primaryAction: AlertChoice | null = null;
  secondaryAction: AlertChoice | null = null;

  #box: HTMLElement | undefined;
  #popup: ModalPopup | undefined;
  #isDismissable = true;
  #visibleDialog: QueuedDialog | undefined;
  #queue: readonly QueuedDialog[] = [];

  constructor(private readonly context: ViewModelContext) {}

  readonly translate = say;

  readonly cancel = () => this.#answer(null);
  readonly choosePrimary = () => this.#answer(this.primaryAction);
  readonly chooseSecondary = () => this.#answer(this.secondaryAction);

  readonly cancelLoading = (): void => this.#closeAndRun(this.loadingCancelCallback);

  connected(): void {
    const { firstElementChild: box } = this.context.element;
    if (!(box instanceof HTMLElement)) return;
    this.#box = box;
    this.#popup = new ModalPopup(box, {
      focusSelector: 'kx-button button',
      canLeave: () => this.#isDismissable,
      leave: () => (this.type.value === 'loading' ? this.cancelLoading() : this.cancel()),
      closed: () => this.#reset(),
    });
  }

  disconnected(): void {
    this.#popup?.destroy();
  }

  openAlert(options: AlertOptions): void {
    const { until, nonDismissable = false } = options;
    const dialog: QueuedDialog = {
      type: 'alert',
      isAwaited: nonDismissable || options.callback !== undefined,
      applyOptions: () => {
        this.#setContent(options);
        this.primaryActionLabel.value = options.label ?? this.translate('labels.ok');
        this.#isDismissable = !nonDismissable;
      },
    };
    this.#showOrQueue(dialog, until);
  }

  openConfirm(options: ConfirmOptions): void {
    const [primary, secondary] = options.items;
    const applyOptions = () => {
      this.#setContent(options);
      this.primaryAction = primary;
      this.secondaryAction = secondary;
      this.primaryActionLabel.value = primary.label;
      this.secondaryActionLabel.value = secondary.label;
    };
    this.#showOrQueue({ type: 'confirm', isAwaited: true, applyOptions }, options.until);
  }

  openLoading(cancel: () => void = ignore, text = ''): void {
    const applyOptions = () => {
      this.#setContent({});
      this.loadingCancelCallback = cancel;
      this.updateLoadingProgress(0, text);
    };
    this.#showOrQueue({ type: 'loading', isAwaited: false, applyOptions });
  }

  updateLoadingProgress(value: number, text: string): void {
    this.loadingProgressValue.value = value;
    this.loadingProgressText.value = text;
  }

  /** Closes only the progress dialog. A dialog that has replaced it stays open. */
  closeLoading(): void {
    const loading = [...this.#queue, this.#visibleDialog].find((dialog) => dialog?.type === 'loading');
    if (loading) this.#withdraw(loading);
  }

  /** Makes the newest alert show that its work is in progress. The alert stays open until the caller closes it. */
  openInprogressAlert(): void {
    const alert = this.#newest;
    if (alert?.type !== 'alert') return;
    alert.isInProgress = true;
    if (alert !== this.#visibleDialog) return;
    this.type.value = 'refreshAlert';
    this.#popup?.show();
  }

  /**
   * Closes one dialog without calling its callback. An alert whose work is in progress comes first, since nothing else
   * can close it. If there's none, the newest queued dialog is removed. If the queue is empty, the open dialog is
   * closed.
   */
  closeBox(): void {
    const dialog = [this.#visibleDialog, ...this.#queue].find((dialog) => dialog?.isInProgress) ?? this.#newest;
    if (dialog) this.#withdraw(dialog);
  }

  get #newest(): QueuedDialog | undefined {
    return this.#queue.at(-1) ?? this.#visibleDialog;
  }

  #showOrQueue(dialog: QueuedDialog, until?: AbortSignal): void {
    if (until?.aborted) return;
    until?.addEventListener('abort', () => this.#withdraw(dialog), { once: true });
    if (this.#visibleDialog?.isAwaited || this.#queue.length > 0) this.#queue = [...this.#queue, dialog];
    else this.#show(dialog);
  }

  #withdraw(dialog: QueuedDialog): void {
    if (dialog === this.#visibleDialog) this.#closeAndRun(ignore);
    else this.#queue = this.#queue.filter((other) => other !== dialog);
  }

  #answer(choice: AlertChoice | null): void {
    const { callback } = this;
    this.#closeAndRun(() => callback(choice));
  }

  /** Closes the dialog before answering, since the callback may open another one. */
  #closeAndRun(answer: () => void): void {
    this.#visibleDialog = undefined;
    this.callback = ignore;
    this.#box?.classList.remove('fade-in');
    this.#popup?.hide();
    try {
      answer();
    } finally {
      this.#showNext();
    }
  }

  #showNext(): void {
    const [next, ...others] = this.#queue;
    if (this.#visibleDialog || !next) return;
    this.#queue = others;
    this.#show(next);
  }

  #setContent({ title, message, callback = ignore }: Pick<ConfirmOptions, 'title' | 'message' | 'callback'>): void {
    // The previous dialog may still be closing, and its content must not appear in the new one.
    if (!this.#popup?.isWanted) this.#reset();
    this.callback = callback;
    this.title.value = title ?? this.title.peek();
    this.message.value = message ?? this.message.peek();
    this.#isDismissable = true;
  }

  #show(dialog: QueuedDialog): void {
    dialog.applyOptions();
    this.#visibleDialog = dialog;
    this.type.value = dialog.isInProgress ? 'refreshAlert' : dialog.type;
    this.#box?.classList.add('fade-in');
    this.#popup?.show();
  }

  #reset(): void {
    this.type.value = 'init';
    this.title.value = '';
    this.message.value = '';
    this.primaryActionLabel.value = '';
    this.secondaryActionLabel.value = '';
    this.primaryAction = null;
    this.secondaryAction = null;
  }
}
