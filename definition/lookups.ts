import { key, text } from './authoring/attributes.ts';
import { resource } from './authoring/resource.ts';

/** Resource with the values of all lists. The app has no object type for it. */
export const lookupRecords = resource('lookups', {
  labels: ['Value', 'Values'],
  key: 'LookupId',
  attributes: {
    LookupId: key('Id'),
    LookupType: text('List'),
    LookupCode: text('Code'),
    Meaning: text('Meaning'),
    /** Value in the list on which this one depends. */
    ParentCode: text('Belongs to'),
    /** Purpose of the value. */
    Tag: text('Tag'),
    TerritoryCode: text('Territory'),
    TerritoryShortName: text('Name of the territory'),
    PhoneCountryCode: text('Dialing code'),
  },
  isWritable: false,
  finders: { LookupsByType: ['LookupType', 'ParentCode'] },
});
