/*
 * Loads the background styles and picks a CSS class by object type, with a plain texture for types
 * that have none of their own.
 */
import './backgrounds.css';

const plain = 'background-dark-texture-3';

const styles: Readonly<Record<string, string>> = {
  accounts: 'background-illustration-7',
  leads: 'background-illustration-16',
  opportunities: 'background-illustration-9',
  contacts: 'background-dark-texture-5',
  resources: 'background-dark-texture-5',
  tasks: 'background-illustration-8',
  ChildRevenue: 'background-dark-texture-1',
  assets: 'background-illustration-8',
  salesOrders: 'background-illustration-7',
};

/** Returns the CSS class of the background behind a record's header, by object type. */
export function getBackgroundStyleClass(objectName: string): string {
  // Without the own-property check, a name such as `constructor` would find an inherited function.
  return (Object.hasOwn(styles, objectName) && styles[objectName]) || plain;
}

export const getSummaryPageStyleClass = getBackgroundStyleClass;
