import SwiftUI
import Capacitor

class BridgeViewController: CAPBridgeViewController {
    /// The bridge and its plugins are ready. From now on the bridge receives push notifications directly.
    override func capacitorDidLoad() {
        super.capacitorDidLoad()
        if let router = bridge?.notificationRouter {
            OpeningNotification.shared.deliver(to: router)
        }
    }
}

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        BridgeViewController()
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}
