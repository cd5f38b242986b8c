import { isOn } from '../../../../core/rules/flags'
import { isFilled, isGuestHere } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../protocol'
import { numberBehind, phoneChoices } from './fcts'

interface State {
  iso: string
  state: string
  locales?: object
}

/** The countries and their states have come: the form can't be filled in without them. */
export const hasPlaces = (): boolean => isFilled(vimo.datas.countries) && isFilled(vimo.datas.states?.CA)

/** What the templates of the form take, for an address or for a new one. */
export function formView(address: AddressRecord = {}): object {
  const { cfg, datas } = vimo
  const { id, alias, isDefault } = address
  const { country = '', region } = cfg.user.geoip ?? {}
  const countries = datas.countries ?? {}
  const states = datas.states as Record<string, Record<string, State> | undefined>
  return {
    thisAddress: {
      ...(Object.hasOwn(countries, country) && { country, state: region }),
      ...address,
      isDefault: id && isOn(isDefault) ? '1' : '0',
      alias: alias || (cfg.language === 'fr_CA' ? 'Domicile' : 'Home'),
    },
    countriesStates: Object.values(countries).map(({ iso, nom }) => ({
      iso,
      nom,
      states: Object.values(states[iso] ?? {}).map((state) => ({
        ...state,
        lang: state.locales && `vimo.datas.states.${iso}.${state.iso}.locales.%LANG%`,
      })),
    })),
    usePhone: phoneChoices.map((choice) => phoneView(choice, id && (address.usePhone || 'home'))),
    isGuest: isGuestHere(),
  }
}

/** A number to choose. One that the customer doesn't have can't be chosen. */
function phoneView(choice: string, chosen?: string): object {
  const number = numberBehind(vimo.datas.user, choice)
  return {
    value: choice,
    name: choice,
    show: true,
    selected: choice === chosen && 'selected',
    number: number && vimo.i18n.phones.format('CA', number),
    digits: number?.replace(/\D/g, ''),
    missing: choice !== 'custom' && !number,
  }
}
