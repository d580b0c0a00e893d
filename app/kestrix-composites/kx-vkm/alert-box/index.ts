import { Composite } from 'kxs/kxcomposite';
import type { AlertChoice, AlertOptions, ConfirmOptions } from '../../../dialogs/alertOptions.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { alertBoxViewModel } from './viewModel.ts';
import 'kxs/kxbutton';
import 'kxs/kxprogress';
import './styles.css';

/** The app's only dialog for alerts, questions and progress. */
export interface AlertBoxElement extends HTMLElement {
  showAlert(options: AlertOptions): void;
  showConfirm<Choice extends AlertChoice>(options: ConfirmOptions<Choice>): void;
  /** Closes the dialog without calling its callback. */
  close(): void;
  showLoading(cancel?: () => void, text?: string): void;
  updateLoading(value: number, text: string): void;
  hideLoading(): void;
  /** Makes the newest alert show that its work is in progress. The alert stays open until the caller closes it. */
  openInprogressAlert(): void;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-alert-box': AlertBoxElement;
  }
}

Composite.register('kx-vkm-alert-box', { view, viewModel: alertBoxViewModel, metadata });
