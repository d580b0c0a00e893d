import { addressScripts } from './addressScripts.ts';
import { appointmentScripts } from './appointmentScripts.ts';
import { contactScripts } from './contactScripts.ts';
import { opportunityScripts } from './opportunityScripts.ts';
import { scriptsJson } from './standardScript.ts';

export const standardScripts = () =>
  // The prices of products follow the currency, which follows the account.
  scriptsJson([...contactScripts, ...opportunityScripts, ...appointmentScripts, ...addressScripts]);

/** The basic variant of the app has no sales rules. */
export const variantScripts = () => scriptsJson(addressScripts);
