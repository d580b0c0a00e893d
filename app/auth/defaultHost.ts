declare global {
  interface ImportMetaEnv {
    /** CRM server that the first sign-in suggests. */
    readonly VITE_CRM_HOST?: string;
  }
}

/** Defaults to the name under which the gateway lists its own CRM server. */
export const defaultHost = import.meta.env.VITE_CRM_HOST ?? 'crm.shannoncooling.example';
