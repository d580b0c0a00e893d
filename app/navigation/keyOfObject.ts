import { services } from 'vkcore';

/** The key of the record that the device's database knows by this number. */
export const findKeyOfObject = (objectId: string) => new services.DataManager().findPrimaryKeyFromObjectId(objectId);
