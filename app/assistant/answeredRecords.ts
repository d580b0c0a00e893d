import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import { Constants } from '../vocabulary/index.ts';

/** All records of an answer, for the screen that lists them. Addressed to the chat. */
export const answeredRecords = new HandOver<model.CollectionOfRows>(Constants.CURRENT_ROW);
