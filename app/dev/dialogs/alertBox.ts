/*
 * Offers a button for each way of using one shared alert box: messages, questions, progress and a
 * state without buttons to wait for. `render` passes the box and a `log` function to the selected
 * sample, and answers arrive through callbacks. Two of the samples also run on timers, which drive
 * the box after the click handler has returned.
 */
import type { AlertBoxElement } from '../../kestrix-composites/kx-vkm/alert-box/index.ts';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/alert-box/index.ts';

const message = 'The account has 3 pending changes. If you remove it from this phone, they’re lost.';
const long = `${message} `.repeat(12);

const samples: Readonly<Record<string, (box: AlertBoxElement, log: (text: string) => void) => void>> = {
  Alert: (box, log) => box.showAlert({ title: 'You’re offline', message, callback: () => log('Closed') }),
  'Without a title': (box) => box.showAlert({ message: 'Your device doesn’t support sharing' }),
  'Custom button label': (box) =>
    box.showAlert({ title: 'Signed out', message, label: 'Sign in', nonDismissable: true }),
  Question: (box, log) =>
    box.showConfirm({
      title: 'Remove Kerrigan Cold Storage?',
      message,
      items: [
        { id: 'yes', label: 'Remove' },
        { id: 'no', label: 'Keep' },
      ],
      // `choice` is read with `?.`, so the callback also copes with being called without one.
      callback: (choice) => log(`Chosen: ${choice?.id}`),
    }),
  'A question, then an alert': (box, log) =>
    box.showConfirm({
      message: 'Call +353 21 555 0142?',
      items: [
        { id: 'yes', label: 'Call' },
        { id: 'no', label: 'Cancel' },
      ],
      // The alert reuses the box that has just asked the question, so it's opened from the
      // callback, when the answer is known. Closing the alert clears the output.
      callback: (choice) =>
        box.showAlert({ title: 'Your answer', message: `You chose ${choice?.id}`, callback: () => log('') }),
    }),
  'Long texts': (box) =>
    box.showConfirm({
      title: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft',
      message: long,
      items: [
        { id: 'yes', label: 'Remove it from this phone and from the server for everybody' },
        { id: 'no', label: 'Keep' },
      ],
    }),
  // The value grows by 20 every half second. The fifth tick reaches 100 and the sixth exceeds it,
  // which ends the progress after about three seconds and leaves 100 in view for one tick.
  Progress: (box, log) => {
    let value = 0;
    const timer = setInterval(() => {
      value += 20;
      box.updateLoading(value, `${value} of 100 contacts`);
      if (value > 100) end();
    }, 500);
    // `end` is declared after the timer that uses it. That works because the first tick comes only
    // after this function has finished.
    const end = () => {
      clearInterval(timer);
      box.hideLoading();
    };
    // Canceling has to stop the timer too, or later ticks would go on updating a box that the user
    // has left.
    box.showLoading(() => {
      clearInterval(timer);
      log('Canceled');
    }, 'Preparing contacts');
  },
  'In progress': (box) => {
    box.showAlert({ message: 'Generating and exporting the log archive..', nonDismissable: true });
    box.openInprogressAlert();
    // The sample waits for no answer. The timer closes the box after four seconds.
    setTimeout(() => box.close(), 4000);
  },
};

export const piece: Piece = {
  title: 'Alert box',
  render(host) {
    const box = document.createElement('kx-vkm-alert-box');
    const answer = make('output');
    const buttons = Object.entries(samples).map(([label, show]) =>
      button(label, () => show(box, (text) => answer.replaceChildren(text))),
    );
    host.append(make('div', { className: 'workbench-row' }, ...buttons), answer, box);
    return undefined;
  },
};
