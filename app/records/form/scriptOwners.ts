const participants = 'InteractionParticipants';

/**
 * The type by which scripts and lists of values know a form, or that of an item in a child collection. A wrap-up is filled
 * in together with its interaction, and goes by that.
 */
export const findOwner = (objectName: string, childName?: string): string =>
  childName === participants || objectName === 'wrapUps' ? 'interactions' : objectName;

/** What an interaction is about. The scripts for all other fields of that form are the wrap-up's. */
const topics = ['LeadName', 'OpportunityName'];

/** The type whose scripts run when a field changes: "Name", or "Contacts.Name" of an item. */
export const findChangeOwner = (objectName: string, path: string, childName?: string): string =>
  childName === participants || topics.includes(path) ? findOwner(objectName, childName) : objectName;
