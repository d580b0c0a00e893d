import { Composite } from 'kxs/kxcomposite';
import type { AlertChoice, AlertOptions, ConfirmOptions } from './alertOptions.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { alertBoxViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import 'kxs/kxprogress';
import './styles.css';

/** The app's one modal dialog. */
export interface AlertBoxElement extends HTMLElement {
  showAlert(options: AlertOptions): void;
  showConfirm<Choice extends AlertChoice>(options: ConfirmOptions<Choice>): void;
  /** Without an answer. */
  close(): void;
  showLoading(cancel?: () => void, text?: string): void;
  updateLoading(value: number, text: string): void;
  hideLoading(): void;
  /** Has the open alert say that its work is under way, until it is closed. */
  openInprogressAlert(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-alert-box': AlertBoxElement;
  }
}

Composite.register('kx-vkm-alert-box', { view, viewModel: alertBoxViewModel, metadata });
