export { GenericEvent } from '../providers/events.ts';
export { ProviderEventTarget } from '../providers/eventTarget.ts';
