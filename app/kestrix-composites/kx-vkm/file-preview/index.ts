import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type FilePreviewProperties, FilePreviewViewModel } from './viewModel.ts';
import './styles.css';

/** Shows an image, or plays audio and video. For other files, shows an icon, the name, and a line of text. */
export interface FilePreviewElement extends HTMLElement, FilePreviewProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-file-preview': FilePreviewElement;
  }
}

Composite.register('kx-vkm-file-preview', { view, viewModel: FilePreviewViewModel, metadata });
