import { addressScripts } from './addressScripts.ts';
import { appointmentScripts } from './appointmentScripts.ts';
import { opportunityScripts } from './opportunityScripts.ts';
import { scriptsJson } from './standardScript.ts';

export const standardScripts = () => scriptsJson([...opportunityScripts, ...appointmentScripts, ...addressScripts]);

/** The plain variant of the app brings no rules for selling. */
export const variantScripts = () => scriptsJson(addressScripts);
