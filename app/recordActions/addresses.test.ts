/*
 * Checks the exact addresses that `deviceAddress` builds for calls, texts and emails, and the
 * links that `makeShareLinks` builds for records. Both tests are tables. A row of the first holds
 * the kind, the target, the text to append, the device facts that matter and the expected address.
 */
import { expect, it } from 'vitest';
import { type DeviceActionKind, type DeviceFacts, deviceAddress } from '../device/deviceAddress.ts';
import { makeShareLinks } from './shareLinks.ts';

// Extensions such as "x12", "DW 7" and "#7" are cut off, but the final "#" of "*100#" is kept as
// "%23". A zero after the country code is dropped for +353 and kept for +39. In an email address,
// "?" is encoded, so that the query starts only with the appended text.
it.each<[DeviceActionKind, string, string, Partial<DeviceFacts>, string]>([
  ['phone', '+353 61 555 010 x12', '?body=a', {}, 'tel:+35361555010'],
  ['phone', '(617) 555-0142 Ext. 7', '', {}, 'tel:6175550142'],
  ['phone', '+49 (0)89 / 12 34–56 DW 7', '', {}, 'tel:+4989123456'],
  ['phone', '+353 087 999 1122', '', {}, 'tel:+353879991122'],
  ['phone', '0044 (0) 20 7946 0018, ext 4', '', {}, 'tel:00442079460018'],
  ['phone', '+39 06 555 0142', '', {}, 'tel:+39065550142'],
  ['phone', '+370 5 210 0000', '', {}, 'tel:+37052100000'],
  ['phone', '01 555 0142 #7', '', {}, 'tel:015550142'],
  ['phone', 'Fax: +353 (0)87 555 0142', '', {}, 'tel:+353875550142'],
  ['phone', '01 555 0142 or 555 0143', '', {}, 'tel:015550142'],
  ['phone', '1800 FREEZE', '', {}, 'tel:1800FREEZE'],
  ['phone', '*100#', '', {}, 'tel:*100%23'],
  ['text', '087 1 x5,+353 (0)87 2', '?&body=Late', {}, 'sms:0871,+353872?&body=Late'],
  ['text', '087 1', '&body=Late', { isIOS: true }, 'sms:/open?addresses=0871&body=Late'],
  ['email', 'a@b.ie?bcc=spy@c.ie', '?subject=Hi', {}, 'mailto:a@b.ie%3Fbcc=spy@c.ie?subject=Hi'],
  ['email', 'a@b.ie; c@d.ie', '', {}, 'mailto:a@b.ie,c@d.ie'],
  ['email', 'a+b@c.ie', '?subject=Hi', { mailClient: 'outlook' }, 'ms-outlook://emails/new?to=a%2Bb%40c.ie&subject=Hi'],
])('returns the %s URL for %s', (kind, target, extra, facts, address) => {
  // The row's facts come last and override these defaults.
  expect(deviceAddress(kind, target, extra, { isIOS: false, mailClient: '', ...facts })).toBe(address);
});

const appLinkStart = 'https://crm.test/crmUI/dovezuruzu/redirect.html?redirectUrl=entity=';
/**
 * `record` is encoded twice: "%253D" becomes "%3D", then "=".
 */
const buildWebLink = (globalNode: string, taskNode: string, record: string) =>
  `https://crm.test/crmUI/faces/QuorlOverview?qvdGlobalItemNodeId=${globalNode}&qvdTaskItemNodeId=${taskNode}&qvd=%3B${record}%253B%3B%3B%3Bfalse%3B256%3B%3B%3B`;

// The key "a&b" is encoded once for the app and twice for the web. The web link is undefined
// without a key, and for products.
it.each([
  ['leads', 7, 'leads&key=7', buildWebLink('WQJ_LEADS_CARD', 'WQJ_LEADS', 'LeadId%253D7')],
  ['leads', 'a&b', 'leads&key=a%26b', buildWebLink('WQJ_LEADS_CARD', 'WQJ_LEADS', 'LeadId%253Da%2526b')],
  ['leads', undefined, 'leads', undefined],
  ['products', 7, 'products&key=7', undefined],
  [
    'assets',
    7,
    'assets&key=7',
    buildWebLink(
      'itemNode_workspace_workspace',
      'QHT_CC_INTERACTIVE_UI_CRM',
      'entityName%253DAsset%253BrecordId%253D7',
    ),
  ],
  [
    'Site_c',
    7,
    'Site_c&key=7',
    buildWebLink('CRM_CUSTOM_CARD_SITE_C', 'CRM_CUSTOM_TAB_SITE_C', 'subTabName%253DSUMMARY%253BObjectId%253D7'),
  ],
])('creates the links to %s with the key %s', (objectName, key, mobile, suiUrl) => {
  expect(makeShareLinks('https://crm.test/', objectName, key)).toEqual({ mobileUrl: appLinkStart + mobile, suiUrl });
});
