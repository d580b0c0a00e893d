import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type FilePreviewProperties, FilePreviewViewModel } from './viewModel.ts';
import './styles.css';

/** Shows a picture, or plays sound and video. Any other file has its icon, its name and a line below that. */
export interface FilePreviewElement extends HTMLElement, FilePreviewProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-file-preview': FilePreviewElement;
  }
}

Composite.register('kx-vkm-file-preview', { view, viewModel: FilePreviewViewModel, metadata });
