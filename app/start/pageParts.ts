import { placeDialogs } from '../dialogs/placeDialogs.ts';
import 'kxs/kxmessages';

/** What speaks to the user in front of the screens. It loads after the first of them. */
export function placePageParts(): void {
  placeDialogs(document.getElementById('pageContent') ?? document.body);
}
