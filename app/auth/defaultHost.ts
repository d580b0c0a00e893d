declare global {
  interface ImportMetaEnv {
    /** The CRM server that a first sign-in proposes. */
    readonly VITE_CRM_HOST?: string;
  }
}

/** Unless it is set, the name under which the gateway lists its own CRM server. */
export const defaultHost = import.meta.env.VITE_CRM_HOST ?? 'crm.shannoncooling.example';
