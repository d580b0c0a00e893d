export {
  ComponentMessage,
  Message,
  type MessageDisplay,
  type MessageRecord,
  type SeverityLevel,
  type SeverityType,
} from '../locale/message.ts';
