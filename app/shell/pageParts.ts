import { placeDialogs } from '../dialogs/placeDialogs.ts';
import 'kxs/kxmessages';

// What speaks to the user in front of the screens. The first screen does not have to wait for it.
placeDialogs(document.body);
