/*
 * Builds the requests for packages in the catalogue and for those held by clients, and sends them
 * through the `hapi` methods of the base class. Changes to one held package mostly share
 * `#manage`, which tells them apart by a mode. The methods that accept `answers` also send
 * `ask_booked`, so their reply can be a question instead of a change. Only `onCancel` talks to the
 * user, by handing its question, request and messages to `WriteService` as one write.
 */
import { Injectable, inject } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { asRemoved } from '@core/data/removed';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { PackageModel } from '@app/catalogue/package.model';
import type { ClientPackageModel } from './client-package.model';
import { keptBookingsNote, unpaidQuestion } from './kept-bookings';

/** The kind of credits that a request is about. */
const eventType = (isClasses: boolean) =>
  isClasses ? PackageModel.EVENT_CLASSES_TYPE : PackageModel.EVENT_SESSIONS_TYPE;

/** The service then returns the bookings that would have to be paid for, if there are any, instead of making the change. */
const asking = (answers?: ServerRecord) => ({ ask_booked: 1, ...answers });

/** Requests about packages in the catalogue and those of clients. */
@Injectable({ providedIn: 'root' })
export class PackageService extends BaseDataService {
  readonly #writes = inject(WriteService);

  /**
   * Saving and deleting use the same request name. Only the `hapi` method tells them apart.
   */
  readonly saveService = (service: object) => this.hapiSet(PackageModel.SERVICE_REQUEST, service);
  readonly deleteService = (id: string) => this.hapiDelete(PackageModel.SERVICE_REQUEST, id);

  /**
   * One call asks for either the active packages or the history, so showing both takes two calls.
   * Each asks for page 1.
   */
  readonly getClientPackages = (client_id: string, isActive: boolean) =>
    this.hapiGet(PackageModel.CLIENT_REQUEST, {
      client_id,
      mode: isActive ? PackageModel.ACTIVE_MODE : PackageModel.HISTORY_MODE,
      page: 1,
    });
  readonly getScheduleData = (package_client_id: string, isClasses: boolean) =>
    this.hapiGet(PackageModel.GET_SCHEDULE_DATA_REQUEST, {
      package_client_id,
      event_type: eventType(isClasses),
    });
  readonly saveForClient = (assignment: object) =>
    this.hapiSet(PackageModel.ASSIGN_CLIENT_REQUEST, assignment);
  /**
   * `asking` is spread last, so its fields win over those of the same name in `change`. Inside it
   * the answers win in turn: `{ ask_booked: 0 }` would replace the 1.
   */
  readonly updateForClient = (change: object, answers?: ServerRecord) =>
    this.hapiSet(PackageModel.UPDATE_CLIENT_REQUEST, { ...change, ...asking(answers) });
  readonly saveExpiryDate = (id: string, expiry_date: string | null, answers?: ServerRecord) =>
    this.#manage(id, PackageModel.MANAGE_EXPIRY_DATE_MODE, { expiry_date, ...asking(answers) });
  /** `collects` says whether renewals are paid automatically. It is undefined if the user wasn't asked. */
  readonly saveRenew = (id: string, renew: boolean, collects?: boolean, answers?: ServerRecord) =>
    this.#manage(id, PackageModel.MANAGE_AUTO_RENEW_MODE, {
      renew,
      collect_pay_for_auto_renew: collects,
      ...asking(answers),
    });
  /**
   * Changes either sessions or classes. Changing both takes two calls, each with its own
   * `answers`.
   */
  readonly saveCredit = (id: string, credits_count: number, isClasses: boolean, answers?: ServerRecord) =>
    this.#manage(id, PackageModel.MANAGE_CREDIT_MODE, {
      event_type: eventType(isClasses),
      credits_count,
      ...asking(answers),
    });
  readonly cancelClientPackage = (id: string, answers?: ServerRecord) =>
    this.#manage(id, PackageModel.MANAGE_CANCEL_MODE, asking(answers));

  /**
   * Sends the mode alone, without `ask_booked`, so this request doesn't ask about bookings.
   */
  readonly deleteClientPackage = (id: string) =>
    asRemoved(id, this.#manage(id, PackageModel.MANAGE_DELETE_MODE));
  /** Requires a new expiry date if the old one has passed. */
  readonly restoreClientPackage = (id: string, expiry_date?: string | null) =>
    this.#manage(id, PackageModel.MANAGE_RESTORE_MODE, expiry_date ? { expiry_date } : {});

  /** Asks first. Returns whether the package was cancelled. */
  async onCancel({ id, booked }: ClientPackageModel): Promise<boolean> {
    // The text is HTML. The two breaks keep the hint about charges apart from whatever
    // `keptBookingsNote` adds to the question.
    const message =
      'Are you sure you want to cancel this Package and move it to history?' +
      `${keptBookingsNote(booked)}<br/><br/>` +
      '<b>Note: if you also want to delete the related charges already applied to the client, ' +
      "you'll then have to delete the Package from within the 'History' tab</b>";
    const cancelled = await this.#writes.runWrite({
      ask: { header: 'Cancel package', message },
      // `answers` must be passed on, as they carry the user's reply to the question that
      // `questionIn` builds.
      send: (answers) => this.cancelClientPackage(id, answers),
      ok: 'Package has been successfully cancelled',
      refused: 'Unable to cancel this package',
      questionIn: unpaidQuestion('Cancel package', 'Cancel package'),
    });
    // Compared with null rather than tested for truth, so an empty but successful result still
    // counts as cancelled.
    return cancelled !== null;
  }

  /**
   * `fields` is spread last, so a field called `mode` or `package_client_id` would replace the
   * argument. The callers here add only other names themselves.
   */
  #manage(package_client_id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(PackageModel.MANAGEMENT_REQUEST, { package_client_id, mode, ...fields });
  }
}
