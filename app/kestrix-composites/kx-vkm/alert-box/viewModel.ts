import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { ModalPopup } from '../../../dialogs/modalPopup.ts';
import type { AlertChoice, AlertOptions, ConfirmOptions } from './options.ts';

type Answer = (choice: AlertChoice | null) => void;

const ignore = (): void => {};

/** Shows one thing at a time: what is opened while the box is open takes the place of what was there. */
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

  constructor(private readonly context: ViewModelContext) {}

  readonly translate = (key: string) => Translations.getTranslatedString(key);

  readonly cancel = () => this.#answer(null);
  readonly choosePrimary = () => this.#answer(this.primaryAction);
  readonly chooseSecondary = () => this.#answer(this.secondaryAction);

  readonly cancelLoading = (): void => {
    const { loadingCancelCallback } = this;
    this.closeBox();
    loadingCancelCallback();
  };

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
    this.#begin(options);
    this.primaryActionLabel.value = options.label ?? this.translate('labels.ok');
    this.#isDismissable = !options.nonDismissable;
    this.#show('alert');
  }

  openConfirm(options: ConfirmOptions): void {
    const [primary, secondary] = options.items;
    this.#begin(options);
    this.primaryAction = primary;
    this.secondaryAction = secondary;
    this.primaryActionLabel.value = primary.label;
    this.secondaryActionLabel.value = secondary.label;
    this.#show('confirm');
  }

  openLoading(cancel: () => void = ignore, text = ''): void {
    this.#begin({});
    this.loadingCancelCallback = cancel;
    this.updateLoadingProgress(0, text);
    this.#show('loading');
  }

  updateLoadingProgress(value: number, text: string): void {
    this.loadingProgressValue.value = value;
    this.loadingProgressText.value = text;
  }

  /** What has come in the place of the progress stays. */
  closeLoading(): void {
    if (this.type.value === 'loading') this.closeBox();
  }

  /** Has an open alert say that its work is under way. It goes when who opened it closes it. */
  openInprogressAlert(): void {
    if (!this.#popup?.isWanted) return;
    this.type.value = 'refreshAlert';
    this.#popup.show();
  }

  /** Nobody gets an answer. */
  closeBox(): void {
    this.callback = ignore;
    this.#box?.classList.remove('fade-in');
    this.#popup?.hide();
  }

  /** The box is free before it answers, since the answer may open it again. */
  #answer(choice: AlertChoice | null): void {
    const { callback } = this;
    this.closeBox();
    callback(choice);
  }

  #begin({ title, message, callback = ignore }: Pick<ConfirmOptions, 'title' | 'message' | 'callback'>): void {
    // What was there before may still be on its way out.
    if (!this.#popup?.isWanted) this.#reset();
    this.callback = callback;
    this.title.value = title ?? this.title.peek();
    this.message.value = message ?? this.message.peek();
    this.#isDismissable = true;
  }

  #show(type: 'alert' | 'confirm' | 'loading'): void {
    this.type.value = type;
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
