import { model, type Runtime } from 'vkcore';

/** Attributes that users consider before they answer the invitation to an appointment. */
const invitationNames = ['ActivityStartDate', 'ActivityEndDate', 'Location'];

/** Tells the core which choices depend on other values, so that it asks the user again if these have changed since. */
export const describeChoices = (runtime: Runtime): void =>
  runtime.provide(model.findConsideredNames, (name) => (name === 'ResponseCode' ? invitationNames : []));
