/*
 * Shows the progress screen in a chosen state. Each choice overwrites the properties of the same
 * element, and canceling changes just the message.
 */
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/progress-screen/index.ts';

/**
 * Each entry sets both the value and the message, so that a new choice also replaces a "Canceled"
 * left from before.
 */
const steps = new Map([
  ['In progress', { progressValue: 40, progressMessage: 'Reading the card' }],
  ['Just started', { progressValue: 0, progressMessage: 'Opening the photo' }],
  [
    'Long text',
    {
      progressValue: 100,
      progressMessage: 'Looking for the Donaudampfschifffahrtsgesellschaft among all your accounts',
    },
  ],
]);

export const piece: Piece = {
  title: 'Progress screen',
  render(host) {
    const screen = make('kx-vkm-progress-screen', steps.get('In progress'));
    screen.addEventListener('cancelAction', () => Object.assign(screen, { progressMessage: 'Canceled' }));
    host.append(
      choice([...steps.keys()], (name) => Object.assign(screen, steps.get(name))),
      screen,
    );
    return undefined;
  },
};
