import type { model } from 'vkcore';
import type { OutboundAction } from '../shell/navigationParameters.ts';
import { Constants } from '../vocabulary/index.ts';
import { HandOver } from './handOver.ts';

/**
 * Action in another app, such as a call or an email, for which the user has left this one. Stored until they return.
 */
export const outboundAction = new HandOver<OutboundAction>(Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION);

/** Contact for the `outboundAction`, if the user chose them in a list of related records. */
export const outboundContact = new HandOver<model.Row>(Constants.OUTBOUND_RELATED_CONTACT);
