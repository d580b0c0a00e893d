/*
 * Shows the slim header in a series of samples, followed by the back button alone, in its default
 * and dark modes. A single output line at the top reports the latest event, whichever sample it
 * came from, because the listeners are on the host. Their names come from the component's
 * metadata, so an event added there is reported without a change here.
 */
import type { SlimHeaderElement } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import { metadata } from '../../kestrix-composites/kx-vkm/slim-header/metadata.ts';
import { placeDialogs } from '../../start/placeDialogs.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/primary-action/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../cards/samples/samplePage.css';

const primaryAction = { icon: 'chevron_left' };
/**
 * Used as both title and subtitle, to show how the header copes with texts wider than a phone.
 */
const long = 'Donaudampfschifffahrtsgesellschaft of Ballymore and all of its branches';
/**
 * The inner screen gets both entries as a menu. The sample with the scan button takes `slice(1)`,
 * which leaves "Personalize".
 */
const actions = [
  { label: 'Search this list', icon: 'search', value: 'SEARCHLIST' },
  { label: 'Personalize', icon: 'edit' },
];

/**
 * Each key becomes a heading, and its value is passed to a new header as properties.
 */
const samples: Readonly<Record<string, Partial<SlimHeaderElement>>> = {
  'Main screen, with a button to create records': {
    allowSearch: 'text',
    props: {
      title: { value: 'Accounts', labelSingular: 'Account' },
      secondaryAction: { icon: 'plus' },
      savedSearch: { label: 'My accounts', choices: [{ label: 'My accounts' }, { label: 'Dormant accounts' }] },
    },
  },
  Scrolled: { allowSearch: 'text', className: 'slim-header-collapse', props: { title: 'Accounts' } },
  'Scan, and further actions': { allowSearch: 'scan', otherActions: actions.slice(1), props: { title: 'Assets' } },
  'Inner screen, with a menu': {
    allowSearch: 'none',
    props: { primaryAction, title: 'Reports', secondaryAction: { actions } },
  },
  'Long texts': {
    allowSearch: 'text',
    props: {
      primaryAction,
      title: long,
      subtitle: { icon: 'person', value: long },
      secondaryAction: { icon: 'trash' },
    },
  },
  'Still loading': { allowSearch: 'none', props: { primaryAction } },
};

export const piece: Piece = {
  title: 'Screen header',
  render(host) {
    const lastEvent = make('output', {}, 'No event yet');
    host.append(lastEvent);
    const show = (name: string, element: HTMLElement) =>
      host.append(make('h3', {}, name), make('div', { className: 'sample-wide' }, element));
    for (const [name, properties] of Object.entries(samples)) show(name, make('kx-vkm-slim-header', properties));
    show('Back button only', make('kx-vkm-primary-action', primaryAction));
    show('Dark', make('kx-vkm-primary-action', { ...primaryAction, displayMode: 'dark' }));
    placeDialogs(host);
    for (const name of [...Object.keys(metadata.events ?? {}), 'primaryHeaderAction']) {
      // The detail of a custom event is added as JSON. Other events show just their name.
      const showEvent = (event: Event) =>
        lastEvent.replaceChildren(`${name} ${event instanceof CustomEvent ? JSON.stringify(event.detail) : ''}`);
      // Capturing lets the host see events that don't bubble, as the capture phase passes through
      // the ancestors in either case.
      host.addEventListener(name, showEvent, { capture: true });
    }
    return undefined;
  },
};
