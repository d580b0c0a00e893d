import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type AggregationProperties, aggregationViewModel } from './viewModel.ts';
import '../bind-text/index.ts';
import '../card-button/index.ts';
import './styles.css';

export type { RespondChoice, RespondDetail } from './viewModel.ts';

/** Status of a task or an appointment, and counters of a record. Each record needs its own element. */
export interface AggregationElement extends HTMLElement, AggregationProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-aggregation': AggregationElement;
  }
}

Composite.register('kx-vkm-aggregation', { view, viewModel: aggregationViewModel, metadata });
