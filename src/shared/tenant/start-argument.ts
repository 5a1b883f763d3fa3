/** Begins the start argument that hands the controller window the brand configuration, as UTF-8 JSON in base64. */
export const TENANT_ARGUMENT_PREFIX = '--qx-tenant-config=';
