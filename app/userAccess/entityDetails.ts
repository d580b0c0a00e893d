/*
 * Collects the name, labels and icon of an object type or of one of its child collections.
 * `getEntityDetails` is the entry point and passes the request to one of two functions, depending
 * on whether there is a child name. Both read the application definition through
 * `getTypeDefinition`, and translated labels take precedence over the definition's own.
 */
import { log, type model, services } from 'vkcore';
import { say } from '../i18n/objects.ts';
import { findTranslation, type KeyOf } from '../i18n/translate.ts';
import { findIcon } from '../icons/names.ts';
import { findTypeIcon, iconMapping } from '../vocabulary/iconMapping.ts';
import { Constants } from '../vocabulary/index.ts';
import { checkUserAccessPrivileges } from './userSettings.ts';

/** Name, labels and icon of an object type or a child collection. */
export interface EntityDetails {
  readonly name: string;
  readonly label: string;
  readonly labelSingular: string;
  readonly icon?: string | undefined;
  /** Whether the user may create records of this type. Undefined for a child collection. */
  readonly createAccess?: boolean;
  /**
   * Set for child collections and missing for object types, so callers can tell the two apart.
   */
  readonly child?: true;
}

/**
 * Translation keys of plural and singular labels. These take precedence over the labels in the application definition.
 */
const ownLabels: Readonly<Record<string, readonly [many: KeyOf<typeof say>, one?: KeyOf<typeof say>]>> = {
  accounts: ['labels.accounts', 'labels.account'],
  appointments: ['labels.appointments', 'labels.appointment'],
  callReports: ['labels.callReports', 'labels.callReport'],
  callsToLog: ['labels.callsToLog', 'labels.callToLog'],
  contacts: ['labels.contacts', 'labels.contact'],
  languagesLOV: ['labels.language'],
  salesOrders: ['labels.salesOrders', 'labels.salesOrders'],
  tasks: ['labels.tasks', 'labels.task'],
  [Constants.REPORT_CONFIG_RESOURCE_NAME]: ['labels.BIREPORTS', 'labels.BIREPORT'],
};

async function describeObject(objectType: string): Promise<EntityDetails> {
  const feature = await services.FeatureDefinitionProvider.getInstance().getFeature(objectType);
  // Answered before the type is looked up, because `getTypeDefinition` would throw if the
  // definition had no such type. The result has no `createAccess`.
  if (objectType === 'aroundMe') {
    const label = say('labels.aroundMe');
    return { name: objectType, label, labelSingular: label, icon: findIcon(feature?.icon) ?? iconMapping.aroundMe };
  }
  const type = await getTypeDefinition(objectType);
  // The name selects the labels, while the icon and the access check still use `type.resource`. A
  // feature called `CallsToLog` can thus have its own labels on top of another type.
  const name = feature?.name === 'CallsToLog' ? 'callsToLog' : type.resource;
  // Both may be undefined, and each label falls back separately. `languagesLOV` has its own plural
  // label, but takes the singular from the definition.
  const [many, one] = ownLabels[name] ?? [];
  return {
    name,
    label: many ? say(many) : type.label,
    labelSingular: one ? say(one) : type.labelSingular,
    icon: findTypeIcon(type.resource, feature?.icon),
    createAccess: name !== Constants.REPORT_CONFIG_RESOURCE_NAME && checkUserAccessPrivileges(type.resource, 'create'),
  };
}

/**
 * A label comes from the translations, then from the definition, and finally is the collection's
 * name itself. An unknown child therefore still gets labels, but an unknown object type throws.
 */
async function describeChild(objectType: string, childName: string): Promise<EntityDetails> {
  const child = (await getTypeDefinition(objectType)).children.get(childName);
  return {
    name: childName,
    label: findTranslation(`related.${childName}`) ?? child?.label ?? childName,
    labelSingular: findTranslation(`related.${childName}_singular`) ?? child?.labelSingular ?? childName,
    icon: iconMapping.entities[child?.resource ?? childName],
    child: true,
  };
}

/** Throws if the application definition doesn't contain the object type. */
export async function getTypeDefinition(objectType: string): Promise<model.TypeDefinition> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectType);
  if (!type) throw new Error(`The application definition does not contain the type "${objectType}"`);
  return type;
}

export async function getEntityDetails(objectType: string, childName?: string): Promise<EntityDetails> {
  try {
    // The `await` is needed here: without it, a rejected promise would leave the function without
    // reaching the `catch` block.
    return await (childName ? describeChild(objectType, childName) : describeObject(objectType));
  } catch (error) {
    const message = `ViewConstructor :: Failed to fetch details for the entity: ${objectType}`;
    log.VKCoreLogger.getLogger().error(message, error);
    // Logging doesn't handle the error, so callers still have to deal with the rejection.
    throw error;
  }
}
