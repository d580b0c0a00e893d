declare global {
  interface ImportMetaEnv {
    /** CRM server that the first sign-in suggests. */
    readonly VITE_CRM_HOST?: string;
  }
}

/** The default is the gateway's name for its own CRM server. */
export const defaultHost = import.meta.env.VITE_CRM_HOST ?? 'crm.shannoncooling.example';
