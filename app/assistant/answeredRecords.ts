import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import { Constants } from '../vocabulary/index.ts';

/**
 * Records of an answer, for the screen that lists them. Always pass the chat's state (`ROUTER_STATE_BOT`) as the
 * address.
 */
export const answeredRecords = new HandOver<model.CollectionOfRows>(Constants.CURRENT_ROW);
