import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import type { ObjectivePickerProperties } from './objectiveTypes.ts';
import view from './view.html?raw';
import { ObjectivePickerViewModel } from './viewModel.ts';
import '../card-button/index.ts';
import '../shared/strip/styles.css';
import './styles.css';

export type * from './objectiveTypes.ts';

/**
 * Objectives of an activity. Reports the user's changes by events. The host updates the record and passes new `items`.
 */
export interface ObjectivePickerElement extends HTMLElement, ObjectivePickerProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-objective-picker': ObjectivePickerElement;
  }
}

Composite.register('kx-vkm-objective-picker', { view, viewModel: ObjectivePickerViewModel, metadata });
