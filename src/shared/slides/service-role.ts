/** A slide that plays before or after the service. */
export type ServiceRole = 'pre' | 'post';
