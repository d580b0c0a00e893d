import { util, webstore } from 'vkcore';
import { type ShareLinks, shareLink } from '../device/shareHandler.ts';
import { showAlert } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';
import { Constants } from '../vocabulary/index.ts';
import type { ActionRequest } from './actionRequest.ts';

/** Page of the web application: the ids of its two nodes, and the text before the record's key in the URL. */
type WebPage = readonly [globalNode: string, taskNode: string, keyAttribute: string];

const activityPage: WebPage = ['WQG_ACTIVITIES_CRM_CARD', 'WQG_ACTIVITIES_ACTIVITIES_CRM', 'ActivityId'];

const workspacePage = (entity: string): WebPage => [
  'itemNode_workspace_workspace',
  'QHT_CC_INTERACTIVE_UI_CRM',
  `entityName%253D${entity}%253BrecordId`,
];

const webPages: Readonly<Record<string, WebPage>> = {
  opportunities: ['WQH_OPPTYMGMTOPPORTUNITIES_CRM_CARD', 'WQH_OPPTYMGMTOPPORTUNITIES_CRM', 'skipToEditOptyId'],
  accounts: ['WQL_CUSTOMERCTRINFRA360_CUSTOMERS_CRM_CARD', 'WQL_CUSTOMERCTRINFRA360_CUSTOMERS_CRM', 'AccountPartyId'],
  contacts: ['QZ_FOUNDATIONPARTIES_CONTACTS_CRM_CARD', 'QZ_FOUNDATIONPARTIES_CONTACTS_CRM', 'ContactPartyId'],
  leads: ['WQJ_LEADS_CARD', 'WQJ_LEADS', 'LeadId'],
  appointments: activityPage,
  tasks: activityPage,
  callReports: activityPage,
  serviceRequests: workspacePage('CRMServiceRequest'),
  assets: workspacePage('Asset'),
  partners: ['WQN_PARTNERS_CARD', 'WQN_PARTNERS', 'partyId'],
};

function findWebPage(objectName: string): WebPage | undefined {
  if (!objectName.includes('_c')) return webPages[objectName];
  const name = encodeURIComponent(objectName.toUpperCase());
  return [`CRM_CUSTOM_CARD_${name}`, `CRM_CUSTOM_TAB_${name}`, 'subTabName%253DSUMMARY%253BObjectId'];
}

/** Returns the links that open a record in this app, and in the web application if that has a page for it. */
export function makeShareLinks(host: string, objectName: string, key: unknown): ShareLinks {
  const origin = `https://${host.replace(/^https?:\/\/|\/$/gi, '')}`;
  const encodedKey = encodeURIComponent(String(key ?? ''));
  const entity = objectName && `entity=${encodeURIComponent(objectName)}`;
  const mobileUrl = `${origin}${Constants.DEEPLINK_END_POINT}${entity}${encodedKey && `&key=${encodedKey}`}`;
  const page = encodedKey && findWebPage(objectName);
  if (!page) return { mobileUrl };
  const [globalNode, taskNode, keyAttribute] = page;
  // The web application decodes this part twice.
  const record = `%3B${keyAttribute}%253D${encodeURIComponent(encodedKey)}%253B%3B%3B%3Bfalse%3B256%3B%3B%3B`;
  const suiUrl = `${origin}${Constants.SUI_DEEPLINK_END_POINT}${globalNode}&qvdTaskItemNodeId=${taskNode}&qvd=${record}`;
  return { mobileUrl, suiUrl };
}

/** Shares the links to a record with an app that the user chooses. */
export async function shareRecord({ objectName, key, relatedObject, labelSingular }: ActionRequest): Promise<void> {
  const sharedKey = relatedObject ? relatedObject.itemKey?.value : key;
  // No server has the record yet, so a link to it wouldn't work.
  if (util.Utility.isLocalPrimaryKey(sharedKey)) {
    showAlert({ message: say('errorMessages.SHARE_UNSENT') });
    return;
  }
  try {
    const host = String(webstore.WebStoreFactory.getSessionStore().get(util.Constants.HOST_KEY));
    await shareLink(labelSingular, makeShareLinks(host, relatedObject?.name ?? objectName, sharedKey));
  } catch {
    showAlert({ title: say('errorMessages.ERROR_TITLE'), message: say('errorMessages.SHARE_LINK_ERROR') });
  }
}
