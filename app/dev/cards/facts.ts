/*
 * Shows the same facts in three card styles: labels beside the values, labels above them, and
 * icons instead of labels. Each style gets a usual list, a single empty fact, long texts, and the
 * long texts collapsed, which makes the styles easy to compare.
 */
import type { LayoutField } from '../../layout/layoutField.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleField } from './samples/sampleItems.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';

/**
 * The data type is taken from the value itself, so 250_000 gives 'number' and true gives
 * 'boolean', while rawDisplayType decides separately how it is displayed. Without an icon argument
 * the icon is an empty string.
 */
const fact = (label: string, value: unknown, rawDisplayType = 'text', icon = ''): LayoutField => ({
  ...sampleField(value, { label, rawDisplayType, type: typeof value }),
  icon,
});

const makeFacts = () => [
  fact('Last contact', 'Thursday 5 March, site visit', 'text', 'calendar'),
  fact('Next step', 'Send revised quote'),
  fact('Credit limit', 250_000, 'currency'),
  fact('Fax', ''),
  fact('Owner', 'Niamh Doyle', 'selector', 'person'),
  fact('Phone', '+353 21 555 0142', 'phone'),
  fact('Key account', true, 'boolean', 'flag'),
];

/**
 * These are functions so that each card gets newly created fields instead of sharing them with its
 * neighbours. The website value repeats an 11-character path six times, giving 66 characters
 * without a space to wrap at.
 */
const makeLongFacts = () => [
  fact('Außendienstgebietsverantwortliche', 'Wants the night shift to keep running during the swap of both freezers'),
  fact('Address', 'Plant gate 2, Navigation Road, Ballydaheen, Mallow, Co. Cork', 'address', 'location_pin'),
  fact('Mail', 'accounts.payable.department@ballymore-creamery.example', 'email'),
  fact('Website', `https://ballymore-creamery.example${'/cold-rooms'.repeat(6)}`, 'url', 'domain'),
  fact('Entrance', 'Gate 2\nAsk for Aoife\nHard hat needed', 'multiLineText', 'notes'),
];

async function makeShelves(): Promise<readonly Node[]> {
  // The tag is limited to the three info cards, so a misspelled style fails type checking.
  const states = (tag: `kx-vkm-info-${'row' | 'column' | 'icon'}-card`) => [
    make(tag, { items: makeFacts() }),
    make(tag, { items: [fact('Fax', '')] }),
    make(tag, { items: makeLongFacts() }),
    make(tag, { items: makeLongFacts(), collapse: true }),
  ];
  const actions = [{ label: 'Show more' }, { label: 'Show more', icon: 'chevron_down' }];
  return [
    shelf('Labels beside the values: usual, empty, long, collapsed', ...states('kx-vkm-info-row-card')),
    shelf('Labels above the values', ...states('kx-vkm-info-column-card')),
    shelf('Icons instead of labels', ...states('kx-vkm-info-icon-card')),
    shelf(
      'With an action',
      ...actions.map((primaryAction) =>
        make('kx-vkm-info-icon-card', { items: makeFacts().slice(0, 2), primaryAction }),
      ),
    ),
  ];
}

export const piece: Piece = { title: 'Facts of a record', render: (host) => showShelves(host, makeShelves) };
