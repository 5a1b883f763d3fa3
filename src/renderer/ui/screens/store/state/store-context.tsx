/*
 * Hands the store screen's model down through React context and lets components subscribe to parts
 * of its list, its panel and its previews.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { OpenPreview } from '../../../window/previews/card-preview';
import type { ItemPanelState } from './item-panel';
import type { ProductListState } from './product-list';
import type { StoreModel } from './store-model';

export const StoreContext = createContext<StoreModel | null>(null);

export function useStoreModel(): StoreModel {
  const model = useContext(StoreContext);
  // Null is the context's default, so a component outside the provider fails here at once.
  if (!model) throw new Error('useStoreModel needs a StoreScreen above it');
  return model;
}

/**
 * Zustand compares selected values by identity, so a selector should return something stable, not
 * a newly built object.
 */
export const useProductList = <Value,>(selector: (state: ProductListState) => Value): Value =>
  useStore(useStoreModel().list.state, selector);

export const useItemPanel = <Value,>(selector: (state: ItemPanelState) => Value): Value =>
  useStore(useStoreModel().panel.state, selector);

/** The preview of this clip, while it is open. */
export const useOpenPreview = (endpoint: string | null): OpenPreview | null =>
  useStore(useStoreModel().cards.state, (open) => (open?.key === endpoint ? open : null));
