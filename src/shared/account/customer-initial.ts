import type { CustomerProfile } from '../ipc/auth';

/** The avatar's letter. The record comes from the settings file, so that any of its fields may be damaged. */
export function initialOfCustomer(customer: Partial<Record<keyof CustomerProfile, unknown>> | null): string {
  const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
  if (!customer) return '?';
  if (typeof customer.initial === 'string' && customer.initial) return customer.initial;
  const [first = ''] = textOf(customer.name) || textOf(customer.email);
  return first.toUpperCase() || '?';
}
