import { expect, it } from 'vitest'
import { averagesIn, averagesInLog, blend, withAverages } from './averages'

const model =
  '-lowerf 130\n-cmninit 41.00,-5.29,-0.12,5.09,2.48,-4.07,-1.37,-1.78,-5.08,-2.05,-6.45,-1.42,1.17\n-model ptm\n'
const voice = [54.2, 3.5, 15.7, 18.1, 0.2, 0.7, 1.6, 1.1, 0.2, 5.4, 1.8, 8.4, 7.9]

it('finds averages in the settings that they were put in, while those fit the model', () => {
  const settings = withAverages(model, voice)
  expect(averagesIn(settings, model)).toEqual(voice)
  expect(averagesIn('', model)).toBeNull()
  expect(averagesIn(settings.slice(0, 60), model)).toBeNull()
  expect(averagesIn(settings, model.replace('ptm', 'continuous'))).toBeNull()
})

it('finds the newest averages in the log of the library', () => {
  const update = (values: number[]) => `INFO: cmn_live.c(138): Update to   < 
${values.map((value) => `0:00:00.437 25770 0x5572 INFO            pocketsphinx :0:: ${value.toFixed(2)} \n`).join('')}0:00:00.437 25770 0x5572 INFO            pocketsphinx :0:: >\n\n`
  expect(averagesInLog(`${update(voice.map(() => 1))}INFO: fwdtree 0.19 CPU\n${update(voice)}`)).toEqual(
    voice,
  )
  expect(averagesInLog(update(voice.slice(1)))).toBeNull()
  expect(averagesInLog('')).toBeNull()
})

it('lets one take change what is known, but not replace it', () => {
  expect(blend(null, [10], 3)).toEqual([10])
  expect(blend([0], [10], 2.5)).toEqual([2])
  expect(blend([0], [10], 600)[0]).toBeLessThan(5)
})
