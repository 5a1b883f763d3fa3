/*
 * Hands one auth store down the React tree; components call its actions or subscribe to a selected
 * part of its state, and throw without a provider.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { AuthState, AuthStore } from './auth-store';

export const AuthContext = createContext<AuthStore | null>(null);

export function useAuthStore(): AuthStore {
  const store = useContext(AuthContext);
  if (!store) throw new Error('useAuth needs an AuthRuntime above it');
  return store;
}

export const useAuth = <Value,>(selector: (state: AuthState) => Value): Value => useStore(useAuthStore(), selector);
