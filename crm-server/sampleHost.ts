/** The name under which the app reaches the CRM services through the gateway, as if they ran at a customer's. */
export const sampleHost = 'crm.shannoncooling.example';
