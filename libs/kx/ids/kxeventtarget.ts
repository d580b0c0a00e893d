export { GenericEvent } from '../providers/events.ts';
export { EventTargetMixin, ProviderEventTarget } from '../providers/eventTarget.ts';
