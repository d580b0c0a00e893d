/*
 * Adds toasts to an observable array with buttons and displays them through a bound view. A button
 * pushes its sample, the view renders each entry with a template, and closing a toast calls
 * forget, which takes the entry out of the array. The returned function ends the binding and then
 * empties the host.
 */
import { compileView } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import type { MessageItem } from 'kxs/kxmessage';
import { observableArray } from 'kxs/kxobservable';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxmessages';
import './messages.css';

/**
 * Only "Saved" sets autoTimeout, so the others show what happens without one.
 */
const samples: Readonly<Record<string, MessageItem>> = {
  'Couldn’t save': {
    severity: 'error',
    detail: 'Kerrigan Cold Storage wasn’t saved. Your changes are still in the form.',
  },
  Saved: { severity: 'confirmation', category: 'Saved', detail: 'Kerrigan Cold Storage', autoTimeout: 5000 },
  Pending: {
    severity: 'warning',
    category: 'Pending changes',
    summary: '3 changes haven’t synced yet',
    detail: 'They’ll sync when you’re back online.',
  },
  'For information': { severity: 'info', summary: 'Niamh Doyle took over 12 accounts', timestamp: '2026-12-24T08:52' },
  'Long text': {
    severity: 'error',
    detail:
      'CRM-40112: The price list "Refrigeration 2027 / Southern Europe / wholesale" that this opportunity uses ends on 31 December and no other one was found for the products 4711-A, 4711-B, 4712-XL and LIB-000000000000000000000000000000000000000000001. Choose a price list that covers the closing date, or ask the person who looks after prices in your region.',
  },
};

/**
 * The toasts are aligned with their top to the bottom of the spacer, which is found by its id, so
 * the two must be changed together. The names in double brackets, except for item, come from the
 * object passed to bind.
 */
const view = `
<div id="workbench-spacer"></div>
<kx-messages display="notification" messages="[[messages]]"
  position='{"my":{"vertical":"top","horizontal":"end"},"at":{"vertical":"bottom","horizontal":"end"},"of":"#workbench-spacer"}'>
  <template slot="messageTemplate" data-kx-as="item">
    <kx-message message="[[item.data]]" on-kx-close="[[forget]]"></kx-message>
  </template>
</kx-messages>`;

export const piece: Piece = {
  title: 'Toasts',
  isBound: true,
  render(host) {
    const messages = observableArray<MessageItem>([]);
    // Without this, a closed message would remain in the array that the view is bound to.
    const forget = (_event: Event, item: { readonly data: MessageItem }) => messages.remove(item.data);
    const copy = compileView(HtmlUtils.stringToNodeArray(view)).copy();
    const end = copy.bind({ $data: { messages, forget } });
    // Pushes a copy, so that pressing a button twice creates two separate objects and forget can
    // remove one without the other.
    const buttons = Object.entries(samples).map(([label, sample]) => button(label, () => messages.push({ ...sample })));
    const controls = make(
      'div',
      { className: 'workbench-below' },
      make(
        'p',
        { className: 'workbench-note' },
        'Some messages close automatically, but not while you touch them. Swipe a message to close it.',
      ),
      make('div', { className: 'workbench-row' }, ...buttons),
      make('input', { type: 'text', ariaLabel: 'Note', placeholder: 'Type while messages appear' }),
    );
    host.append(copy.content, controls);
    return () => {
      // The binding ends while its nodes are still in place, and only then are they removed.
      end();
      host.replaceChildren();
    };
  },
};
