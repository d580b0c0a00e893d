import { placeDialogs } from './placeDialogs.ts';
import 'kxs/kxmessages';

/** Adds the dialogs and messages that appear in front of the screens. They are loaded after the first screen. */
export function placePageParts(): void {
  placeDialogs(document.getElementById('pageContent') ?? document.body);
}
