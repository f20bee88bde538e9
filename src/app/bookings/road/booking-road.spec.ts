/*
 * Plays an arrival from the store against BookingRoad, with only ModalService replaced, by filling
 * the shared state and the nav params first.
 */
import { TestBed } from '@angular/core/testing';
import { ModalService } from '@core/feedback/modal.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BookingRoad } from './booking-road.service';

it('gives back from the store only what this kind of page has left there, and tells of a purchase once', () => {
  TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  const road = TestBed.inject(BookingRoad);
  const params = TestBed.inject(NavParamsService);
  const visit = { event: { id: '5' } };
  TestBed.inject(StateService).dashboardState.bookingInfo.set(visit);
  params.state = { bookingType: 'multi_class_booking', isBought: true };
  // Asking as another kind of page must not use up the purchase, since the next call still expects
  // it.
  expect(road.enter('class_booking')).toEqual({ parked: null, isBought: false });
  expect(road.enter('multi_class_booking')).toEqual({ parked: visit, isBought: true });
  // The visit can be read again, but the purchase was reported by the call before.
  expect(road.enter('multi_class_booking')).toEqual({ parked: visit, isBought: false });
});
