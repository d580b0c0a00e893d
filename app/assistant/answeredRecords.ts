import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import { Constants } from '../vocabulary/index.ts';

/** What an answer of the assistant shows, for the list of all of it. Addressed to the chat. */
export const answeredRecords = new HandOver<model.CollectionOfRows>(Constants.CURRENT_ROW);
