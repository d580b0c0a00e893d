import '../messages/message/register.ts';

export type { MessageItem } from '../messages/message/item.ts';
