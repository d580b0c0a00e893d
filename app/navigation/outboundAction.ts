import type { model } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { HandOver } from './handOver.ts';
import type { OutboundAction } from './navigationParameters.ts';

/** Waits until the user comes back. */
export const outboundAction = new HandOver<OutboundAction>(Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION);

/** Whom it was with, when that is a record of a related list. */
export const outboundContact = new HandOver<model.Row>(Constants.OUTBOUND_RELATED_CONTACT);
