import { DataBindingProvider } from 'kxs/kxbinding';
import { placeDialogs } from '../start/placeDialogs.ts';

/**
 * Adds the dialogs of `dialogUtils` to a piece. The returned function removes them, and ends their bindings to the
 * app's texts, which would otherwise keep the whole piece in memory.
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
