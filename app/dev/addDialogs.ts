import { DataBindingProvider } from 'kxs/kxbinding';
import { placeDialogs } from '../start/placeDialogs.ts';

/**
 * Adds the dialogs of `dialogUtils` to a piece. The returned function removes them. They follow the app's texts for good,
 * and would keep the whole piece in memory.
 */
export function addDialogs(host: Element): () => void {
  const dialogs = placeDialogs(host);
  return () => {
    for (const dialog of dialogs) {
      DataBindingProvider.getInstance().__CleanNode(dialog);
      dialog.remove();
    }
  };
}
