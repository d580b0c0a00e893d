import { say } from '../i18n/saving.ts';
import { showConfirm } from './dialogUtils.ts';

/**
 * Asks whether to discard unsaved input. The question closes when the screen or session ends, such as after a save.
 * `title` describes the input if it isn't on the visible screen. `isChosen` is false if the user has closed the question
 * without an answer.
 */
export function askToDiscard(
  { ended }: { readonly ended: AbortSignal },
  discard: () => void,
  keep?: (isChosen: boolean) => void,
  title?: string,
): void {
  showConfirm({
    title: say('unsaved.TITLE'),
    message: title ? say('unsaved.MESSAGE_OF', title) : say('unsaved.MESSAGE'),
    items: [
      { id: 'keep', label: say('unsaved.KEEP') },
      { id: 'discard', label: say('unsaved.DISCARD') },
    ],
    callback: (answer) => {
      if (ended.aborted) return;
      if (answer?.id === 'discard') discard();
      else keep?.(answer !== null);
    },
    until: ended,
  });
}
