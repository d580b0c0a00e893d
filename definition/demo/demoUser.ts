import { objectTypes } from '../objects/index.ts';
import { mailNameOf, manager, nameOf, user } from './colleagues.ts';

const profileOptions = {
  QHT_COMMON_CORPORATE_CURRENCY: 'EUR',
  QHS_LOG_CALLS: 'CONFIRM',
  QHT_ENABLE_TRACKING_INTERACTIONS: 'Y',
  QHS_SAVE_LOGIN_PASSWORD: 'Y',
  VKM_ENABLE_MOBILE_APP: 'Y',
};

const readOnlyNames = objectTypes.filter(({ resource }) => !resource.isWritable).map(({ resource }) => resource.name);

const describeUser = (person: typeof user, UserRoles: string) => ({
  name: mailNameOf(person),
  settings: {
    UserName: mailNameOf(person),
    PartyId: String(person.id),
    PartyName: nameOf(person),
    UserRoles,
    Territory: 'IE',
    Language: 'en',
    NlsLang: 'en',
    NlsLanguage: 'ENGLISH',
    DateFormat: 'dd-MMM-yyyy',
    TimeFormat: 'HH:mm',
    NumberFormat: '#,##0.##',
    GroupingSeparator: ',',
    DecimalSeparator: '.',
    Timezone: 'Europe/Dublin',
    Currency: 'EUR',
    CurrencyPrecision: '2',
    ProfileOptions: Object.entries(profileOptions)
      .map(([name, value]) => `${name}:${value}`)
      .join(';'),
  },
  permissions: ['CRV_USE_MOBILE_APP'],
  /** Permissions that no user of the app has. */
  missingPrivileges: readOnlyNames.flatMap((name) => [`${name}.create`, `${name}.update`, `${name}.delete`]),
});

/** The server's data about the user who signs in to the demo. */
export const demoUser = describeUser(user, 'CRV_WQF_SALES_REPRESENTATIVE_JOB');

/** Manager of the whole team. Her home page has additional cards. */
export const demoAdministrator = describeUser(manager, 'CRV_WQF_SALES_ADMINISTRATOR_JOB');
