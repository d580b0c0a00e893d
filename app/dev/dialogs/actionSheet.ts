import type { ActionSheetElement } from '../../kestrix-composites/kx-vkm/action-sheet/index.ts';
import { button } from '../button.ts';
import { sampleAvatar, sampleItem } from '../cards/samples/sampleItems.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/action-sheet/index.ts';

const sources = [
  { label: 'Type them in', icon: 'edit' },
  { label: 'Phone address book', icon: 'person_lines' },
  { label: 'Scan a business card', icon: 'business_card' },
];

const samples: Readonly<Record<string, (sheet: ActionSheetElement, log: (text: string) => void) => void>> = {
  'New contact': (sheet, log) =>
    sheet.open(sources, (choice) => log(choice?.label ?? 'Left'), 'Choose where the details come from.', 'New contact'),
  'Choices alone': (sheet, log) =>
    sheet.open([{ label: 'Call' }, { label: 'Text' }], (choice) => log(choice?.label ?? 'Left')),
  'Further choices': (sheet, log) =>
    sheet.open([{ label: 'Delete appointment', icon: 'trash' }], (choice) => {
      if (choice) sheet.open([{ label: 'This one' }, { label: 'All of the series' }], (next) => log(`${next?.label}`));
    }),
  'A decision': (sheet, log) =>
    sheet.open(
      [
        { label: 'Cancel', valueClasses: 'action-sheet-cancel' },
        { label: 'Reset', valueClasses: 'action-sheet-btn' },
      ],
      (choice) => log(choice?.label ?? 'Left'),
      'All cards come back, in the order in which they were at the start.',
      'Reset the home page?',
    ),
  'With a card': (sheet, log) => {
    const name = 'Aoife Brennan';
    const slots = { avatarItem: sampleAvatar(name), primaryItem: name, secondaryItem: 'Plant manager' };
    const cardItem = sampleItem('mstyle101', { ...slots, phoneItem: '021 555 0142' });
    const choices = [{ label: 'Open this contact', icon: 'person' }];
    sheet.open(choices, (choice) => log(JSON.stringify(choice)), '', 'Already known', { displayCard: true, cardItem });
  },
  'Long texts': (sheet) =>
    sheet.open(
      Array.from({ length: 20 }, (_, index) => ({
        label:
          index % 3 ? `Choice ${index}` : 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches',
        icon: 'building',
      })),
      undefined,
      'Objects that the search goes through. The last one that was chosen is remembered on this phone. '.repeat(3),
      'Everything that can be searched for at once',
    ),
};

export const piece: Piece = {
  title: 'Action sheet',
  render(host) {
    const sheet = document.createElement('kx-vkm-action-sheet');
    const answer = make('output');
    const buttons = Object.entries(samples).map(([label, show]) =>
      button(label, () => show(sheet, (text) => answer.replaceChildren(text))),
    );
    host.append(make('div', { className: 'workbench-row' }, ...buttons), answer, sheet);
    return undefined;
  },
};
