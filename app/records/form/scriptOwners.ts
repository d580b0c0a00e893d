const participants = 'InteractionParticipants';

/**
 * Returns the type whose scripts and lists of values a form uses. Wrap-ups use those of interactions, since the user
 * fills in both together.
 */
export const findOwner = (objectName: string, childName?: string): string =>
  childName === participants || objectName === 'wrapUps' ? 'interactions' : objectName;

/**
 * Fields for the records that an interaction can be about. In the form of a wrap-up, they run the interaction's
 * scripts.
 */
const topics = ['LeadName', 'OpportunityName'];

/**
 * Returns the type whose scripts run when a field changes. `path` is "Name", or "Contacts.Name" for a field of a child
 * item.
 */
export const findChangeOwner = (objectName: string, path: string, childName?: string): string =>
  childName === participants || topics.includes(path) ? findOwner(objectName, childName) : objectName;
