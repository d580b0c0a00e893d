import type { model } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { HandOver } from './handOver.ts';
import type { ItemKey } from './navigationParameters.ts';

/** What the user left the app for. */
export interface OutboundAction {
  readonly actionType?: string;
  /** The record that it was done from. On a card of a list, that is not the screen's. */
  readonly row?: model.Row | undefined;
  /** The contact is an item of the record's child collection of this name. */
  readonly childName?: string;
  readonly childItemKey?: ItemKey | undefined;
}

/** Waits until the user comes back. */
export const outboundAction = new HandOver<OutboundAction>(Constants.NAVIGATION_ACTION_APP_PAUSE_ACTION);

/** Whom it was with, when that is a record of a related list. */
export const outboundContact = new HandOver<model.Row>(Constants.OUTBOUND_RELATED_CONTACT);
