import { markup } from '@core/records/markup';
import { roundMoney } from '@core/records/money';
import { isTrue } from '@core/records/numbers';
import type { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';

/** A session template that clients can book online. */
export interface SessionOffer {
  readonly id: string;
  readonly name: string;
  readonly minutes: number;
  readonly cost: number;
  readonly isShowCost: boolean;
  readonly location_id: string;
  readonly category_id: string;
  /** The trainers who offer it; empty if all do. */
  readonly trainer_ids: readonly string[];
  /** Markup: the only packages and memberships that can pay for it, with a line for each kind. */
  readonly restriction: string;
}

export const sessionOffers = (templates: readonly SessionTemplateModel[]): readonly SessionOffer[] =>
  templates.filter(({ enable_booking }) => enable_booking).map(toOffer);

function toOffer(template: SessionTemplateModel): SessionOffer {
  const { cost, default_session_cost, online_booking_restrictions: only } = template;
  const isRestricted = template.use_package_membership_restriction;
  const isShowCost =
    !(template.use_none_restriction && template.use_package_membership) && (!isRestricted || cost > 0);
  const usesDefaultCost = isShowCost && isTrue(template.use_default_cost) && default_session_cost > 0;
  const lines = Object.entries({ Packages: only?.packages, Memberships: only?.memberships });
  return {
    id: template.id ?? '',
    name: template.name ?? '',
    minutes: roundMoney(template.duration / 60),
    cost: usesDefaultCost ? default_session_cost : cost,
    isShowCost,
    location_id: template.location_id ?? '',
    category_id: template.category_id ?? '',
    trainer_ids: template.trainer_ids,
    restriction: lines
      .filter(([, list]) => isRestricted && list?.length)
      .map(([kind, list]) => markup`${kind}: ${list?.map(({ name }) => name).join(', ')}`)
      .join('<br/>'),
  };
}

/** Whether the trainer offers this session. Without a trainer, any session is fine. */
export const isGivenBy = ({ trainer_ids }: SessionOffer, trainerId: string): boolean =>
  !trainerId || !trainer_ids.length || trainer_ids.includes(trainerId);
