import { key, text } from './authoring/attributes.ts';
import { resource } from './authoring/resource.ts';

/** All lists of values together, as the server keeps them. No object type of the app stands on it. */
export const lookupRecords = resource('lookups', {
  labels: ['Value', 'Values'],
  key: 'LookupId',
  attributes: {
    LookupId: key('Id'),
    LookupType: text('List'),
    LookupCode: text('Code'),
    Meaning: text('Meaning'),
    /** The value of another list that this one belongs to. */
    ParentCode: text('Belongs to'),
    /** What the value is meant for. */
    Tag: text('Tag'),
    TerritoryCode: text('Territory'),
    TerritoryShortName: text('Name of the territory'),
    PhoneCountryCode: text('Dialling code'),
  },
  isWritable: false,
  finders: { LookupsByType: ['LookupType', 'ParentCode'] },
});
