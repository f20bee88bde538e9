/*
 * Builds the whole demo: one large business, Northlane, and three smaller ones that share people
 * with it. Each business starts in `addBusiness`, which returns a context that acts as its owner,
 * and the other helpers add their records through that context. The order matters, since later
 * steps look up what earlier ones stored: training needs the workout plans, and passwords need all
 * the accounts.
 */
import { PaymentGatewayConstants } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { DEFAULT_RIGHTS } from '../../src/app/settings/trainer-management/rights.ts';
import { addClient } from '../clients/new-client.ts';
import { clientNotes } from '../clients/note-record.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { hashPassword } from '../core/passwords.ts';
import { NEW_BUSINESS, NEW_TRAINER } from '../core/people.ts';
import type { Business, Client, Trainer } from '../core/people.ts';
import { INVOICING_KIND } from '../settings/invoicing.ts';
import { addAssessments } from './assessments.ts';
import { addBrands, NORTHLANE, TIDEWAY } from './brands.ts';
import { addCalendar, addOwnBookings } from './calendar.ts';
import { addCatalogue } from './catalogue.ts';
import { addClientForm } from './client-form.ts';
import { addDocuments } from './documents.ts';
import { addExpenses } from './expenses.ts';
import { addHoldings } from './holdings.ts';
import { addInvoices } from './invoices.ts';
import { demoLogins, demoPassword } from './logins.ts';
import { addMessages } from './messages.ts';
import { addNutrition } from './nutrition.ts';
import { addPayments } from './payments.ts';
import { activeClients, addClients, addTrainers } from './people.ts';
import { face, picture } from './pictures.ts';
import { addRecurringPayments } from './recurring.ts';
import { addTraining } from './training.ts';
import { addStoredCards } from './stored-cards.ts';
import { addExercises, addWorkouts } from './workouts.ts';

/** Computed once, as hashing takes as long as everything else together. */
let hash: string | undefined;

/** Adds the demo businesses, with dates around today, so that they look as if they have been in use for some time. */
export function seedDemo(service: Service): void {
  const northlane = addNorthlane(service);
  addBrands(service, northlane.business.id, NORTHLANE);
  addNeighbours(service, northlane);
  addClientForm(northlane);
  addExercises(northlane);
  // Read after `addNeighbours`, which adds one more client to Northlane. With 14 clients or fewer,
  // the last one would be in the list below twice.
  const active = activeClients(northlane);
  // The first and the last ones are those with a login.
  addTraining(northlane, [...active.slice(0, 14), ...active.slice(-1)]);

  // Kept between calls, so seeding again in the same process reuses the hash.
  hash ??= hashPassword(demoPassword);
  // Comes last, as only accounts that exist by now are found. One address can give several people,
  // who all get the same password.
  for (const { person } of demoLogins.flatMap(({ email }) => service.accounts.withEmail(email))) {
    service.accounts.setPasswordHash(person, hash);
  }
}

/**
 * Both `values` and `owner` are spread after the defaults, so a caller can replace any of them,
 * such as the city or the login flag.
 */
function addBusiness(service: Service, values: Partial<Business>, owner: Partial<Trainer>): Context {
  const { accounts } = service;
  const business = accounts.businesses.add({
    ...NEW_BUSINESS,
    city: 'Fremantle',
    state: 'Western Australia',
    zip: '6160',
    ...values,
  }).id;
  // The owner is stored before `asOwner` is called for this business.
  accounts.trainers(business).add({ ...NEW_TRAINER, is_owner: 1, login_enabled: 1, ...owner });
  const context = Context.asOwner(service, business);
  context.saveSetting('client_area', { hourly_session_rate: 80, allow_clients_book_without_approval: 1 });
  context.saveSetting(INVOICING_KIND, { include_tax: 1, tax_name: 'GST', tax_rate: 10 });
  return context;
}

function addNorthlane(service: Service): Context {
  const context = addBusiness(
    service,
    {
      business_name: 'Northlane Strength',
      webaddr: 'northlane',
      photo: picture(service, 'northlane'),
      address: '14 Harbour Lane',
      phone: '08 5550 0142',
      payment_gateway: PaymentGatewayConstants.STRIPE,
      sms_credits: 120,
    },
    {
      first_name: 'Sofia',
      last_name: 'Marlowe',
      email: 'owner@example.com',
      mobile: '0491 570 006',
      photo: face(service, 1),
    },
  );
  addTrainers(context);
  // Only this client's id is kept, for the recurring payments, notes and documents below.
  const hannah = addClients(context).id;
  addMessages(context);
  addCatalogue(context);
  // Stores the plans that `addTraining` later finds by their names, so renaming a plan means
  // changing both.
  addWorkouts(context);
  addCalendar(context);
  addHoldings(context);
  addPayments(context);
  addStoredCards(context);
  addRecurringPayments(context, hannah);
  addOwnBookings(context);
  addInvoices(context);
  addExpenses(context);

  for (const note_body of ['Deadlift 80 kg for five, clean.', 'Knee felt fine after the step-ups.']) {
    clientNotes(context).add({
      client_id: hannah,
      note_body,
      created_date: dayOf(context.now),
      is_deleted: 0,
    });
  }
  addAssessments(context);
  addDocuments(context, hannah);
  addNutrition(context);
  return context;
}

/** Adds other businesses, so that one email address can open several accounts. */
function addNeighbours(service: Service, northlane: Context): void {
  // The same values make the owner of both Tideway businesses, so this address belongs to two
  // accounts.
  const nadia = {
    first_name: 'Nadia',
    last_name: 'Petrova',
    email: 'chain@example.com',
    avatar_color: '#E67C73',
  };
  // A function, so that each business gets a picture of its own from a separate call.
  const tidewayLogo = () => picture(service, 'tideway');
  const tideway = addBusiness(
    service,
    {
      business_name: 'Tideway Pilates',
      webaddr: 'tideway',
      photo: tidewayLogo(),
      payment_gateway: PaymentGatewayConstants.STRIPE_GOCARDLESS,
    },
    nadia,
  );
  const north = addBusiness(
    service,
    {
      business_name: 'Tideway Pilates North',
      webaddr: 'tidewaynorth',
      photo: tidewayLogo(),
      payment_gateway: PaymentGatewayConstants.EZIDEBIT,
    },
    nadia,
  );
  // Both businesses get the same list, which includes their own id. It can be written only now, as
  // the ids exist only once both have been added.
  const locations = [tideway.business.id, north.business.id];
  for (const id of locations) service.accounts.businesses.change(id, { locations });
  addBrands(service, tideway.business.id, [TIDEWAY]);
  // This address covers three roles: owner of Everly Coaching, trainer at Northlane and client at
  // Tideway.
  const everly = { first_name: 'Sam', last_name: 'Everly', email: 'everyone@example.com' };
  addBusiness(
    service,
    {
      business_name: 'Everly Coaching',
      webaddr: 'everly',
      payment_gateway: PaymentGatewayConstants.DEBITSUCCESS,
    },
    everly,
  );

  // The given values come last, so they win over the default rights and dates.
  const trainer = (context: Context, values: Partial<Trainer>) =>
    context.trainers.add({
      ...NEW_TRAINER,
      login_enabled: 1,
      activation_date: timeOf(context.now),
      permissions: DEFAULT_RIGHTS,
      ...values,
    });
  const client = (context: Context, values: Partial<Client>) =>
    addClient(context, { is_not_suspended_account: 1, ...values });

  const jonas = {
    first_name: 'Jonas',
    last_name: 'Weber',
    email: 'freelance@example.com',
    avatar_color: '#3F51B5',
  };
  const ines = { first: 'Ines', last: 'Duarte', email: 'linked@example.com' };
  // Adds the same trainer and the same client to two businesses, as separate records that share an
  // email address.
  for (const context of [northlane, tideway]) {
    trainer(context, jonas);
    client(context, ines);
  }
  trainer(northlane, everly);
  // Clients have `first` and `last` where trainers have `first_name` and `last_name`, so `everly`
  // can't be passed here.
  client(tideway, { first: 'Sam', last: 'Everly', email: 'everyone@example.com' });
}
