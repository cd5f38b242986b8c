// Stands in for the button of a wallet service: one click pays.
window.paypal = {
  Button: {
    render({ env, payment, onAuthorize, onClick }, place) {
      const button = document.createElement('button')
      button.type = 'button'
      button.id = 'walletButton'
      button.textContent = `Wallet (${env})`
      button.addEventListener('click', async () => {
        onClick()
        const asked = []
        // `push` returns the new length, so the first request of a click becomes "PAY-1" and stays
        // in `asked`.
        const create = async (one) => `PAY-${asked.push(one)}`
        const paymentID = await payment({}, { payment: { create } })
        // Without an ID the click ends here, before the first request is read.
        if (!paymentID) return
        // The approval later reports the amount of this first transaction, so `payment` must have
        // called `create`.
        const [{ amount }] = asked[0].payment.transactions
        const details = { payer: { status: 'VERIFIED' }, amount }
        const approval = { orderID: 'O-1', payerID: 'P-1', paymentID, paymentToken: 'EC-1' }
        await onAuthorize(approval, { payment: { get: async () => details } })
      })
      document.querySelector(place).append(button)
    },
  },
}
