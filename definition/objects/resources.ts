import { email, key, mobile, phone, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/** Employees of the company that uses the app. */
export const resources = objectType(
  resource('resources', {
    labels: ['Colleague', 'Colleagues'],
    key: 'PartyId',
    attributes: {
      PartyId: key('Id'),
      PartyNumber: text('Number'),
      PartyName: text('Name'),
      PersonFirstName: text('First name'),
      PersonLastName: text('Last name'),
      JobTitle: text('Job title'),
      EmailAddress: email('Email'),
      WorkPhoneNumber: phone('Phone'),
      MobileNumber: mobile('Mobile'),
      FormattedPhoneNumber: { ...phone('Phone'), display: 'none' },
    },
    isWritable: false,
  }),
  {
    id: 'Resource',
    icon: 'people',
    display: ['PartyName', 'JobTitle'],
    searchResult: { places: { secondaryItem: 'JobTitle', tertiaryItem: 'EmailAddress' } },
    search: ['PartyName', 'EmailAddress', 'JobTitle', 'WorkPhoneNumber', 'MobileNumber'],
    orders: ['PartyName', 'PersonLastName'],
    card: {
      style: cardStyles.avatar,
      avatar: 'PartyName',
      places: {
        primaryItem: 'PartyName',
        secondaryItem: 'JobTitle',
        phoneItem: 'WorkPhoneNumber',
        mobileItem: 'MobileNumber',
        emailItem: 'EmailAddress',
      },
    },
    alsoInLists: ['FormattedPhoneNumber'],
    isOnNavigator: false,
    ignoreSmartAccess: true,
  },
);
