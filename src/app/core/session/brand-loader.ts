/*
 * Finds the brand's name, requests its branding and turns the reply into a `BrandModel`. That
 * model goes three ways: into the page's style, into storage under `BRAND_KEY` and into
 * `state.brand`. A later start applies the stored copy without a request, and a new reply with a
 * brand replaces it.
 */
import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { finalize } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { DeviceService } from '@core/device/device.service';
import { toBoolean, toPhotoUrl } from '@core/records/base-model-helpers';
import { environment } from '@environment';
import { BrandModel } from './brand.model';
import { applyBrandStyle } from './brand-style';
import { UserModel } from './user.model';

interface Branding {
  readonly brand_pt_id?: string;
  readonly signin_logo?: string;
  readonly main_color?: string;
  readonly signin_fonts_color?: string;
  readonly signin_background_color?: string;
  readonly css_template?: string;
  readonly app_settings?: { readonly disallow_clients_signup?: unknown } | null;
  readonly sso_for_clients?: { readonly sso_login_enabled?: unknown } | null;
  readonly has_pem_file?: unknown;
  readonly brand_contact_info?: readonly string[];
}

/** Gives the browser time to apply the new colours before the cover is removed, in milliseconds. */
const COVER_DELAY = 200;

/** Finds out which brand the app belongs to, and applies its colours and settings. */
@Injectable({ providedIn: 'root' })
export class BrandLoader extends BaseDataService {
  readonly #device = inject(DeviceService);

  /** Applies the last known brand at startup. It stays if the current one can't be loaded. */
  applyKnownBrand(): void {
    const known = this.storage.getNativeStorage<Partial<BrandModel>>(AppConstants.BRAND_KEY);
    if (!known) return;
    // Goes through the constructor so that fields missing from the stored copy get their defaults,
    // such as `isDark` false.
    const brand = new BrandModel(known);
    applyBrandStyle(brand);
    this.state.brand.set(brand);
  }

  /** Resolves once the request has been sent, without waiting for the response. */
  readonly getBrandData = async (): Promise<void> => {
    const { globalState } = this.state;
    const end = globalState.begin();
    // Undoes both steps that show the loader. It runs from `finalize`, so a failed request removes
    // the cover too.
    const uncover = () => {
      end();
      globalState.isShowLoadingCover.set(false);
    };
    globalState.isShowLoadingCover.set(true);

    const name = await getBrandName();
    // Replaces only the name, so the colours of the last known brand stay in the state during the
    // request.
    this.state.brand.update((brand) => new BrandModel({ ...brand, name }));
    const { isIOS } = await this.#device.getInfo();
    // `finalize` reads this after `next` has run: it is 200 if a brand was applied, and 0 after an
    // error or a reply without a brand, when there are no new colours to wait for.
    let delay = 0;
    this.hapiGet(UserModel.BRANDING_REQUEST, { brand_name: name })
      .pipe(finalize(() => (delay ? setTimeout(uncover, delay) : uncover())))
      .subscribe({
        next: (reply) => {
          const branding = this.stripData<Branding>(reply, reply.message, {});
          if (!branding.brand_pt_id) {
            // Without a `brand_pt_id`, `result` decides. If it is falsy, the known brand stays.
            // Otherwise the stored brand is deleted and the state keeps nothing but the name.
            if (!reply.result) return;
            this.storage.clearNativeStorage(AppConstants.BRAND_KEY);
            this.state.brand.set(new BrandModel({ name }));
            return;
          }
          const brand = readBrand(name, branding, isIOS);
          applyBrandStyle(brand);
          this.storage.setNativeStorage(AppConstants.BRAND_KEY, brand);
          this.state.brand.set(brand);
          delay = COVER_DELAY;
        },
        // Without this handler, RxJS would report a failed request as an unhandled error. The
        // known brand stays in use.
        error: () => undefined,
      });
  };
}

/** The brand is the third part of the app's id, as in "com.example.brand". */
async function getBrandName(): Promise<string> {
  if (!Capacitor.isNativePlatform()) return environment.BRAND;
  try {
    const { App } = await import('@capacitor/app');
    const { id } = await App.getInfo();
    // "com.example.Brand" gives "brand". An id with two parts, such as "com.example", has no third
    // one and falls back to the environment's brand.
    return id.split('.')[2]?.toLowerCase() || environment.BRAND;
  } catch (error) {
    console.error("The app's identifier cannot be read", error);
    return environment.BRAND;
  }
}

/**
 * The reply has a single main colour, so it also serves as the second one. `isMainSameLogin` needs
 * the dark template: with "#222" for both colours it is true, but with a light template it is
 * false whatever the colours are. Push notifications count as disabled on iOS without a PEM file;
 * otherwise the field stays undefined.
 */
function readBrand(name: string, branding: Branding, isIOS: boolean): BrandModel {
  const { main_color: color, signin_background_color: loginBackground } = branding;
  const isDark = branding.css_template === 'dark';
  return new BrandModel({
    id: branding.brand_pt_id,
    name,
    logo: toPhotoUrl(branding.signin_logo),
    color,
    secondColor: color,
    loginColor: branding.signin_fonts_color,
    loginBackground,
    isDark,
    isMainSameLogin: isDark && color === loginBackground,
    isClientSignupDisabled: toBoolean(branding.app_settings?.disallow_clients_signup),
    isSsoLoginEnabled: toBoolean(branding.sso_for_clients?.sso_login_enabled),
    isPushNotifyDisabled: isIOS && !branding.has_pem_file ? true : undefined,
    contact: branding.brand_contact_info,
  });
}
