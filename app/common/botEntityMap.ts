// A separate module, so that the map is loaded only for conversations with the assistant.
export { botResourceEntityMapping } from 'definition';
