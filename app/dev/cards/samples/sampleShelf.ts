/*
 * Provides the frame in which the card demos are shown. A demo passes a function that makes its
 * shelves; the frame puts them on a stage, listens there for the cards' events and prints the
 * latest one.
 */
import type { CardElement, CardItem } from '../../../kestrix-composites/kx-vkm/card/index.ts';
import { placeDialogs } from '../../../start/placeDialogs.ts';
import { make } from '../../make.ts';
import '../../../kestrix-composites/kx-vkm/card/index.ts';
import './sampleShelf.css';

/**
 * The properties are spread after the item, so an item among them would win.
 */
export const sampleCard = (item: CardItem | undefined, properties: Partial<CardElement> = {}): CardElement =>
  make('kx-vkm-card', { item, ...properties });

/** Groups samples below a heading. */
export const shelf = (title: string, ...samples: readonly Node[]): HTMLElement =>
  make('section', { className: 'sample-shelf' }, make('h3', {}, title), ...samples);

/**
 * Only events listed here are printed, so a new event of a card needs an entry.
 */
const events = [
  'cardButtonAction',
  'cardContextualAction',
  'cardSelection',
  'cardStripCreate',
  'cardToggleFavorite',
  'cardToggleTask',
  'contextualActionSelection',
  'copyAccountAddress',
  'infoIconCardAction',
  'itemAction',
  'itemSelection',
  'objectiveAdd',
  'objectiveDelete',
  'objectiveEdit',
  'primaryAction',
  'primaryActionSelection',
  'respondAppointment',
  'selectorItemAction',
  'showMore',
  'tapAction',
  'timelineCreate',
  'timelineViewAll',
  'toggleFavorite',
  'toggleObjective',
  'toggleTask',
];

/** Shows the shelves when they are ready, with the app's dialogs and a line about the last event. */
export async function showShelves(host: HTMLElement, makeShelves: () => Promise<readonly Node[]>): Promise<void> {
  const output = make('output', { className: 'sample-event' });
  const stage = make('div', {}, output);
  placeDialogs(stage);
  for (const type of events) {
    const showAction = (event: Event) => {
      // Events without a detail or an action still show their type.
      const action = event instanceof CustomEvent ? event.detail?.action : undefined;
      // Missing parts are dropped along with their separator: cardButtonAction with the value EDIT
      // and no target reads "cardButtonAction · EDIT".
      output.value = [type, action?.value, action?.actionTargetValue].filter(Boolean).join(' · ');
    };
    // Capturing lets the stage see an event before the card's own listeners, even if it does not
    // bubble or is stopped further down.
    stage.addEventListener(type, showAction, { capture: true });
  }
  host.append(stage);
  // The shelves go in front of the output line, which is already on the page while they are being
  // made.
  stage.prepend(...(await makeShelves()));
}
