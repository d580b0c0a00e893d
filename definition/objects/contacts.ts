/*
 * Defines people at customer accounts, with their ways to be reached, their child collections and
 * the lists of records that refer to them. The contact itself stores only the id of its account
 * and owner; their names are read-only texts beside the ids. Leads, opportunities and activities
 * point back to a contact through their own field for the primary contact, so the relations here
 * look those records up instead of storing anything on the contact.
 */
import {
  choice,
  code,
  email,
  flag,
  hiddenFlag,
  key,
  mobile,
  phone,
  readOnly,
  recordSet,
  text,
} from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, hasMany, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';
import { addresses, attachments, notes, pictures } from './children.ts';

/**
 * Users enter the first and last name, of which only the last is mandatory; ContactName is
 * read-only and serves as title, avatar and first sort order. The formatted phone numbers are
 * hidden in pages and forms, yet lists load them together with the two flags, because attributes
 * that aren't on the card have to be named for that. In the relations, the second argument is the
 * key of the contact and the third is the field in the other record: tasks of a contact are those
 * whose PrimaryContactId equals its PartyId. Activities need three such relations, one for each
 * kind.
 */
export const contacts = objectType(
  resource('contacts', {
    labels: ['Contact', 'Contacts'],
    key: 'PartyId',
    attributes: {
      PartyId: key('Id', readOnly),
      PartyNumber: text('Number', readOnly),
      ContactName: text('Name', readOnly),
      PersonFirstName: text('First name'),
      PersonLastName: text('Last name', { mandatory: true }),
      JobTitle: text('Job title'),
      AccountPartyId: key('Account'),
      AccountName: text('Account', readOnly),
      WorkPhoneNumber: phone('Phone'),
      MobileNumber: mobile('Mobile'),
      FormattedPhoneNumber: { ...phone('Phone', readOnly), display: 'none' },
      FormattedMobileNumber: { ...mobile('Mobile', readOnly), display: 'none' },
      EmailAddress: email('Email'),
      PreferredContactMethod: choice('Best reached by', 'CONTACT_METHOD', { editedAs: 'selectTag' }),
      City: text('Town', readOnly),
      GeoLocation: code('Position', readOnly),
      DoNotContactFlag: flag('Do not contact', { defaultValue: false }),
      OwnerPartyId: key('Owner'),
      OwnerName: text('Owner', readOnly),
      RecordSet: recordSet,
      FavoriteContactFlag: hiddenFlag('Favorite'),
    },
    children: { Address: addresses, Note: notes, Attachment: attachments, PictureAttachment: pictures },
  }),
  {
    id: 'Contact',
    icon: 'person',
    display: ['ContactName', 'JobTitle'],
    searchResult: { places: { secondaryItem: 'JobTitle', tertiaryItem: 'AccountName' } },
    search: [
      'ContactName',
      'AccountName',
      'EmailAddress',
      'JobTitle',
      'City',
      'WorkPhoneNumber',
      'MobileNumber',
      'PartyNumber',
    ],
    related: [
      belongsTo('accounts', 'AccountPartyId', 'PartyId', ['AccountName', 'OrganizationName']),
      // Opportunities, tasks and appointments can have further contacts, but the server can't search by those. So the
      // labels say "as main contact", and the page doesn't count these records.
      hasMany('opportunities', 'PartyId', 'PrimaryContactId', 'Opportunities as main contact'),
      hasMany('leads', 'PartyId', 'PrimaryContactId'),
      hasMany('tasks', 'PartyId', 'PrimaryContactId', 'Tasks as main contact'),
      hasMany('appointments', 'PartyId', 'PrimaryContactId', 'Appointments as main contact'),
      hasMany('callReports', 'PartyId', 'PrimaryContactId', 'Call reports as main contact'),
    ],
    orders: ['ContactName', 'PersonLastName', 'AccountName', 'City'],
    card: {
      style: cardStyles.avatar,
      avatar: 'ContactName',
      places: {
        primaryItem: 'ContactName',
        secondaryItem: 'JobTitle',
        tertiaryItem: 'AccountName',
        phoneItem: 'WorkPhoneNumber',
        mobileItem: 'MobileNumber',
        emailItem: 'EmailAddress',
      },
    },
    // Only shown if it's set. It explains why the number can't be tapped.
    alsoInHead: { quaternaryItem: 'DoNotContactFlag' },
    firstFacts: ['WorkPhoneNumber', 'MobileNumber', 'EmailAddress', 'City', 'OwnerName'],
    alsoInLists: [
      'PersonFirstName',
      'DoNotContactFlag',
      'FavoriteContactFlag',
      'FormattedPhoneNumber',
      'FormattedMobileNumber',
    ],
    actions: ['logCall', 'logEmail', 'createAppointment', 'share', 'edit', 'delete'],
  },
);
