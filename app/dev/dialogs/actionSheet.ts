/*
 * Shows a row of buttons that open one shared action sheet with different choices, texts and
 * options. `render` creates the sheet and an `output` element, and hands the sheet and a `log`
 * function to the sample whose button is clicked. The answer comes back through the callback given
 * to `open`, and `log` writes it into the output.
 */
import type { ActionSheetElement } from '../../kestrix-composites/kx-vkm/action-sheet/index.ts';
import { button } from '../button.ts';
import { sampleAvatar, sampleItem } from '../cards/samples/sampleItems.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/action-sheet/index.ts';

const sources = [
  { label: 'Enter the details', icon: 'edit' },
  { label: 'Phone address book', icon: 'person_lines' },
  { label: 'Scan a business card', icon: 'business_card' },
];

/**
 * Callbacks have to cope with a missing choice, which the samples report as closing the sheet
 * without choosing. `Long texts` passes no callback, so the output keeps its previous text. In
 * that sample, indexes divisible by 3 get the long label, which makes 7 of the 20 choices.
 */
const samples: Readonly<Record<string, (sheet: ActionSheetElement, log: (text: string) => void) => void>> = {
  'New contact': (sheet, log) =>
    sheet.open(
      sources,
      (choice) => log(choice?.label ?? 'Closed without a choice'),
      'Choose where the details come from.',
      'New contact',
    ),
  'Only choices': (sheet, log) =>
    sheet.open([{ label: 'Call' }, { label: 'Text' }], (choice) => log(choice?.label ?? 'Closed without a choice')),
  'Further choices': (sheet, log) =>
    sheet.open([{ label: 'Delete appointment', icon: 'trash' }], (choice) => {
      // The second list opens on the same sheet, from within the callback of the first. Without a
      // choice there is nothing to refine, so the sequence ends there and nothing is logged.
      if (choice)
        sheet.open([{ label: 'This appointment' }, { label: 'The whole series' }], (next) => log(`${next?.label}`));
    }),
  'A question': (sheet, log) =>
    sheet.open(
      [
        { label: 'Cancel', valueClasses: 'action-sheet-cancel' },
        { label: 'Reset', valueClasses: 'action-sheet-btn' },
      ],
      (choice) => log(choice?.label ?? 'Closed without a choice'),
      'All cards will be shown again, in their original order.',
      'Reset the home page?',
    ),
  'With a card': (sheet, log) => {
    const name = 'Aoife Brennan';
    const slots = { avatarItem: sampleAvatar(name), primaryItem: name, secondaryItem: 'Plant manager' };
    // The name appears both in the avatar and as the main line, so it's kept in one constant. This
    // sample logs the complete choice as JSON rather than just its label.
    const cardItem = sampleItem('mstyle101', { ...slots, phoneItem: '021 555 0142' });
    const choices = [{ label: 'Open this contact', icon: 'person' }];
    sheet.open(choices, (choice) => log(JSON.stringify(choice)), '', 'Existing contact', {
      displayCard: true,
      cardItem,
    });
  },
  'Long texts': (sheet) =>
    sheet.open(
      Array.from({ length: 20 }, (_, index) => ({
        label:
          index % 3 ? `Choice ${index}` : 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches',
        icon: 'building',
      })),
      undefined,
      'Types of records to search. This phone remembers your last choice. '.repeat(3),
      'All types of records that you can search at the same time',
    ),
};

export const piece: Piece = {
  title: 'Action sheet',
  render(host) {
    // The type import is erased when the code is compiled. It's the import without names that
    // loads the element's module at run time, so it has to stay even though nothing refers to it.
    const sheet = document.createElement('kx-vkm-action-sheet');
    const answer = make('output');
    // `replaceChildren` inserts a string as a text node, so a label is shown literally, and only
    // the latest answer stays visible.
    const buttons = Object.entries(samples).map(([label, show]) =>
      button(label, () => show(sheet, (text) => answer.replaceChildren(text))),
    );
    host.append(make('div', { className: 'workbench-row' }, ...buttons), answer, sheet);
    return undefined;
  },
};
