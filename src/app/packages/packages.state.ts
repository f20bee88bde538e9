/*
 * Keeps a client's packages and memberships in two separate slices of the same shape, so the lists
 * and the open tab of one don't affect the other.
 */
import { signal } from '@angular/core';
import { ListState, clientSlice } from '@core/state/slice';
import type { ClientPackageModel } from './client-package.model';
import type { ClientMembershipItemModel } from './membership-cards';

/** A client's current and past packages or memberships. */
export class ClientItemsState<T = unknown> {
  readonly active = new ListState<T>();
  readonly history = new ListState<T>();
  readonly activeTab = signal<'active' | 'history'>('active');
}

/**
 * Given as a factory, so each call creates new lists that start on the active tab.
 */
export const clientPackages = clientSlice(() => new ClientItemsState<ClientPackageModel>());
export const clientMemberships = clientSlice(() => new ClientItemsState<ClientMembershipItemModel>());
