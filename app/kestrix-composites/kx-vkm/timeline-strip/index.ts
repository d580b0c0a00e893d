import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { type TimelineStripProperties, timelineStripViewModel } from './viewModel.ts';
import '../card-button-strip/index.ts';
import '../shared/strip/index.ts';
import './styles.css';

/** Strip that shows its records in the given order, each in its own card style. */
export interface TimelineStripElement extends HTMLElement, TimelineStripProperties {}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-timeline-strip': TimelineStripElement;
  }
}

Composite.register('kx-vkm-timeline-strip', { view, viewModel: timelineStripViewModel, metadata });
