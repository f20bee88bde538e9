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

/** Long enough for the new colours to be on the screen before the cover goes. */
const COVER_DELAY = 200;

/** Finds out which brand the app runs under, and paints it. */
@Injectable({ providedIn: 'root' })
export class BrandLoader extends BaseDataService {
  readonly #device = inject(DeviceService);

  /** For the start of the app: until its brand has loaded it wears the colours of the last time. */
  paintKnownBrand(): void {
    const known = this.storage.getNativeStorage<Partial<BrandModel>>(AppConstants.BRAND_KEY);
    if (known?.color) applyBrandStyle(new BrandModel(known));
  }

  /** Completes as soon as the branding request is on its way. */
  readonly getBrandData = async (): Promise<void> => {
    const { globalState } = this.state;
    const end = globalState.begin();
    const uncover = () => {
      end();
      globalState.isShowLoadingCover.set(false);
    };
    globalState.isShowLoadingCover.set(true);

    const name = await getBrandName();
    this.state.brand.update((brand) => new BrandModel({ ...brand, name }));
    const { isIOS } = await this.#device.getInfo();
    let delay = 0;
    this.hapiGet(UserModel.BRANDING_REQUEST, { brand_name: name })
      .pipe(finalize(() => (delay ? setTimeout(uncover, delay) : uncover())))
      .subscribe({
        next: (reply) => {
          const branding = this.stripData<Branding>(reply, reply.message, {});
          if (!branding.brand_pt_id) {
            if (reply.result) this.storage.clearNativeStorage(AppConstants.BRAND_KEY);
            return;
          }
          const brand = readBrand(name, branding, isIOS);
          applyBrandStyle(brand);
          this.storage.setNativeStorage(AppConstants.BRAND_KEY, brand);
          this.state.brand.set(brand);
          delay = COVER_DELAY;
        },
        error: () => undefined,
      });
  };
}

/** The brand is the third part of the installed app's identifier. */
async function getBrandName(): Promise<string> {
  if (!Capacitor.isNativePlatform()) return environment.BRAND;
  try {
    const { App } = await import('@capacitor/app');
    const { id } = await App.getInfo();
    return id.split('.')[2]?.toLowerCase() || environment.BRAND;
  } catch (error) {
    console.error("The app's identifier cannot be read", error);
    return environment.BRAND;
  }
}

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
