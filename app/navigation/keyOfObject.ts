import { services } from 'vkcore';

/** Returns the key of the record with this object id in the device's database. */
export const findKeyOfObject = (objectId: string) => new services.DataManager().findPrimaryKeyFromObjectId(objectId);
